#pragma once

#include <vector>

#include "resource/resource.h"

// The cells of a map, a byte each, row by row. What they mean and how many make a row, the map knows that names the
// file: it compares their number.
class kv_Resource_CoreCollision final : public kv_Resource_Core {
 public:
  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override;

  const std::vector<std::uint8_t>& RawData() const { return m_cells; }
  void CreateEmpty(int width, int height);  // instead of a file

 protected:
  bool Deserialize(const kv_Content& content) override;

 private:
  std::vector<std::uint8_t> m_cells;
};

class kv_Resource_Collision final : public kv_Resource_Inst {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  kv_Resource_CoreCollision* Core() const { return static_cast<kv_Resource_CoreCollision*>(core()); }
  const std::vector<std::uint8_t>& Raws() const {  // none after dispose()
    static const std::vector<std::uint8_t> none;
    return Core() ? Core()->RawData() : none;
  }
};

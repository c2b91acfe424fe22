#pragma once

#include "resource/resource.h"

// A movie that brings code of its own. Its bytes are only kept: nothing says which of them could be trusted, so none
// are run, and an instance never becomes one that can be shown.
class kv_Resource_CoreMovie final : public kv_Resource_Core {
 public:
  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override;
  const std::string& CoreMovieBytes() const { return m_bytes; }

 protected:
  bool Deserialize(const kv_Content& content) override;

 private:
  std::string m_bytes;
};

class kv_Resource_Movie final : public kv_Resource_Inst {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  bool CreateInst(int) override { return false; }
};

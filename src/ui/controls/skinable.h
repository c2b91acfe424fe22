#pragma once

#include "ui/core/control.h"

class kv_CoreLayerUI;

// Hosts another document as its first child and takes its size: the content of a popup, a piece that screens share.
class kv_Skinable : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::SKINABLE;

  void dispose() override;
  const kv_PropertyTable& properties() const override;

  // Setting it disposes of the layer and reads the document at once, also the same one. Without a document, or with one
  // that is being read and so would host itself, there is no layer and the size stays.
  const std::string& skinres() const { return m_path; }
  void setSkinres(std::string path);

  kv_CoreLayerUI* Content() const;  // null without a layer; it has custom ids of its own
  void ForceSetKeyURL(std::string_view url) { SetKeyURL(url); }

 protected:
  void describeBody(kv_UIRecord& record) override;

 private:
  std::string m_path;
};

#pragma once

#include "base/maths/geometry.h"
#include "game/story/guides/information_cmd.h"

class kv_CoreEntity;
class kv_CoreLayerUI;
class kv_Resource_Texture;

// Points at something: over the screens, or at a point of the map.
class kv_InformationCmd_Arrow final : public kv_InformationCmdOf<&kv_InformationOpenSituationType::m_Arrow> {
 public:
  using kv_InformationCmdOf::kv_InformationCmdOf;
  void dispose() override;

  int CmdType() const override { return kv_EInformationCmdType::ARROW; }
  // The names of type, direction and the two alignments, then x and y.
  std::string TestDrive(std::span<const std::string> args) override;
  bool Begin() override;
  void End() override;

 private:
  ~kv_InformationCmd_Arrow() override;
  void show(const kv_InformationArrowType& arrow);
  void showOnScreen(const kv_InformationArrowType& arrow);
  void showInWorld(kv_Point at);
  void hide();

  kv_Ref<kv_CoreLayerUI> m_arrowUI;
  kv_Ref<kv_CoreEntity> m_arrowEntity;
  kv_Ref<kv_Resource_Texture> m_arrowRes;  // of the one in the world
};

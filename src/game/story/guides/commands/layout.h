#pragma once

#include "game/story/guides/information_cmd.h"

class InformationLayout_UI;

// Explains the step in a panel of its own. Its cursor asks for a tap as soon as one anywhere goes on.
class kv_InformationCmd_InfoLayout final : public kv_InformationCmdOf<&kv_InformationOpenSituationType::m_Layout> {
 public:
  using kv_InformationCmdOf::kv_InformationCmdOf;

  int CmdType() const override { return kv_EInformationCmdType::INFO_LAYOUT; }
  bool Begin() override;
  void End() override;
  int Update(double elapsed) override;

 private:
  static InformationLayout_UI* panel();
  void lightUp();
  void askForTap();
  void OnReadyToClose() override;

  bool m_asksForTap = false;
  int m_light = 0;              // an effect
  std::int64_t m_pushedAt = 0;  // on the real clock
};

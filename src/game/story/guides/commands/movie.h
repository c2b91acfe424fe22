#pragma once

#include "game/story/guides/information_cmd.h"

class MoviePlayer;

// Shows a movie in the middle of the screen.
class kv_InformationCmd_Movie final : public kv_InformationCmdOf<&kv_InformationOpenSituationType::m_PlayMovie> {
 public:
  using kv_InformationCmdOf::kv_InformationCmdOf;

  int CmdType() const override { return kv_EInformationCmdType::MOVIE; }
  bool Begin() override;
  void End() override;
  int Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  ~kv_InformationCmd_Movie() override;
  void play();
  void stop();

  kv_Ref<MoviePlayer> m_player;
  bool m_hasEnded = false;  // which is still to be told
};

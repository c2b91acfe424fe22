/*
 * Plays a step's movie in the centre of the view and reports its end to the guide. Begin only
 * clears old playback; Update creates the player, drives it, and drops it during an interruption.
 * The player's callback merely sets a flag, which Update turns into an event once the state allows
 * it.
 */
#include "game/story/guides/commands/movie.h"

#include "data/constants/const_vars.h"
#include "engine/core_engine.h"
#include "game/story/guides/commands/screen_black.h"
#include "game/story/information_manager.h"
#include "game/story/movies/movie_player.h"
#include "player/progress/information_model.h"
#include "player/user_db.h"
#include "render/render_stacks.h"

using Movie = kv_InformationCmd_Movie;
using State = kv_EInformationCmdState;

Movie::~kv_InformationCmd_Movie() = default;

bool Movie::Begin() {
  if (!m_settings) return false;
  stop();
  kv_InformationCmdOf::Begin();
  SetCmdState(State::SHOWN);
  return true;
}

void Movie::End() {
  stop();
  kv_InformationCmdOf::End();
}

void Movie::play() {
  // The player is kept after its end, so Update does not start the movie a second time.
  m_player = kv_Make<MoviePlayer>(kv_ConstVars::PORTRAITCONTROLLER_PV_URL + m_settings->m_Value01,
                                  kv_Call<bool>(this, [this](bool) { m_hasEnded = true; }));
}

void Movie::stop() {
  kv_SafeDispose(std::exchange(m_player, nullptr).get());
  // An end not yet reported is dropped too, so it cannot be taken for the end of the next
  // playback.
  m_hasEnded = false;
}

// It would hide the window that interrupts it, and begins anew after that. Before it counts as shown, nobody would hear
// of its end.
int Movie::Update(double) {
  if (kv_InformationManager::isInterrupted()) stop();
  else if (!m_player) play();
  if (m_player) m_player->Update();
  if (m_hasEnded && GetCmdState() >= State::PROCESSED) {
    // Cleared before the dispatch, so each end is reported once. An end that comes too early stays
    // set until a later Update.
    m_hasEnded = false;
    kv_UserDB::InformationModel().DispatchEventWith(kv_EventType_Information::MOVIE_END);
  }
  return GetCmdState();
}

void Movie::Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (!m_player) return;
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  const int width = kv_ConstVars::INFORMATION_CMD_MOVIE_WIDTH, height = kv_ConstVars::INFORMATION_CMD_MOVIE_HEIGHT;
  // Half of the spare space goes to each side: a movie 640 wide in a view of 1280 starts at 320.
  const kv_Rectangle area{(view.width - width) / 2, (view.height - height) / 2, double(width), double(height)};
  const kv_Pushed pushed;
  kv_ColorStack::Current().concat(kv_InformationCmd_ScreenBlackSwitch::lightFor(nullptr));
  m_player->Render(renderer, area);
}

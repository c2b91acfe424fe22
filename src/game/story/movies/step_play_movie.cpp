/*
 * Shows one movie as a scene that holds back input from those below. Entering it creates the
 * player, each frame updates and draws it, and the movie's end, a tap or the back key all lead to
 * stop. A null m_player means that nothing plays, which keeps STOP_MOVIE to once a run.
 */
#include "game/story/movies/step_play_movie.h"

#include "engine/core_engine.h"
#include "engine/keyboard.h"
#include "engine/mouse.h"
#include "game/story/movies/movie_player.h"
#include "ui/screens/back_key.h"
#include "ui/ui_mgr.h"

using Code = kv_ReturnCodeType;
using Event = kv_EventType_MoviePlayer;

Step_PlayMovie::Step_PlayMovie(std::string path) : m_path(std::move(path)) {}
Step_PlayMovie::~Step_PlayMovie() = default;

void Step_PlayMovie::dispose() {
  kv_SafeDispose(std::exchange(m_player, nullptr).get());
  kv_CoreScene::dispose();
}

void Step_PlayMovie::OnBeforeRunning() {
  kv_CoreScene::OnBeforeRunning();
  m_player = kv_Make<MoviePlayer>(m_path, kv_Call<bool>(this, [this](bool hasPlayed) {
                                    // Must come before stop, whose event tells the owner to leave
                                    // the scene.
                                    if (!hasPlayed) m_events->dispatchEventWith(Event::PLAY_ERROR);
                                    stop();
                                  }));
}

void Step_PlayMovie::OnLeaving() {
  // Leaving midway ends the movie without STOP_MOVIE.
  kv_SafeDispose(std::exchange(m_player, nullptr).get());
  kv_CoreScene::OnLeaving();
}

void Step_PlayMovie::stop() {
  if (!m_player) return;
  // Emptied before the event, so a listener that leaves the scene at once finds nothing more to
  // dispose.
  std::exchange(m_player, nullptr)->dispose();
  m_events->dispatchEventWith(Event::STOP_MOVIE);
}

// --- The frame. A popup that ends the application lies below, and is all that the player may still see. ---

bool Step_PlayMovie::IsSkipNextRendering() const { return m_fitsScreen && !kv_UIMgr::_existApplicationExit(); }

void Step_PlayMovie::InUpdate(double) {
  // The copy keeps the player alive while its own Update leads to stop, which lets go of m_player.
  if (const kv_Ref player = m_player) player->Update();
}

void Step_PlayMovie::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (kv_UIMgr::_existApplicationExit()) return;
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  if (m_fitsScreen) renderer.FillRect(0, 0, renderer.ScreenWidth(), renderer.ScreenHeight(), 0xFF000000);
  if (!m_player) return;
  // In its own size, a movie of 640x360 in a view of 1280x720 starts at 320, 180.
  const kv_Point size = m_fitsScreen ? kv_Point(view.width, view.height) : m_player->size();
  m_player->Render(renderer, {(view.width - size.x) / 2, (view.height - size.y) / 2, size.x, size.y});
}

int Step_PlayMovie::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice&) {
  if (kv_UIMgr::_existApplicationExit()) return Code::S_OK_CONTINUE;
  if (keyboard.IsKeyUpOnce(kv_BackKey::KEY)) stop();  // as all others, or the release would skip what lies below
  return Code::S_OK_BREAK;
}

int Step_PlayMovie::OnMouseEventProc(kv_Mouse& mouse, kv_Touch&, kv_InputDevice&) {
  if (kv_UIMgr::_existApplicationExit()) return Code::S_OK_CONTINUE;
  if (mouse.IsKeyDownOnce(kv_MouseType::LBUTTON)) stop();
  return Code::S_OK_BREAK;
}

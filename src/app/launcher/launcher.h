#pragma once

#include <string>
#include <vector>

#include "base/maths/geometry.h"
#include "objects/call.h"
#include "platform/display/display.h"

class kv_LauncherPopup;
class kv_PatchPass;
class kv_ProgressBars;
class kv_StoryScript;
struct kv_FileHistoryInfo;

// Patches the game's data behind a slideshow, waits for a tap, and has the game started under the loading screen; then
// it disposes of itself. It begins when it is added to the stage, and needs neither the engine nor any content. The
// back key and a lost network are answered from its construction on.
class kv_Launcher final : public platform::DisplayContainer {
 public:
  kv_Launcher(const kv_Rectangle& viewport, kv_Call<> startUp);
  void dispose() override;

  void RetryPatch();     // from the version check on; what is installed stays
  bool isReady() const;  // all is installed

 private:
  ~kv_Launcher() override;

  void start();
  void onFrame();
  void endPass();
  void onPatched(std::vector<kv_FileHistoryInfo> installed);
  void addAchievementButton();
  void onAchievementButton();
  void onTap();

  kv_Ref<kv_LauncherPopup> open(const std::string& text, std::vector<std::string> labels,
                                std::vector<kv_Call<>> actions);
  void showPopup(const kv_Ref<kv_LauncherPopup>& popup);
  void onFailed(int code);
  void offerRetry(const std::string& text);
  void onKeyDown(int code);
  void checkNetwork();
  void onNetworkChecked(bool isAvailable);

  const kv_Rectangle m_viewport;
  const kv_Call<> m_startUp;
  kv_Ref<kv_StoryScript> m_StoryScene;
  kv_Ref<kv_ProgressBars> m_Gage;
  kv_Ref<kv_PatchPass> m_pass;
  kv_Ref<platform::Bitmap> m_bgAchieve;
  kv_Ref<platform::DisplayContainer> m_popups = kv_Make<platform::DisplayContainer>();  // stays on top
  kv_Ref<kv_LauncherPopup> m_ExitPopup;
  int m_frames = 0;
};

/*
 * Carries the player from the first picture to the running game. Once on the stage, the launcher
 * makes a patch pass and its progress bars, and each frame steps the pass, which reports back
 * through one of three callbacks. Success leads to a tap, or straight on when the language step is
 * skipped; then the loading screen runs the start-up call and the launcher disposes of itself.
 * Failure leads to a popup that can begin a new pass. The pass and the bars are made and dropped
 * together, while the story outlives a retry.
 */
#include "app/launcher/launcher.h"

#include "app/launcher/patch_pass.h"
#include "app/launcher/progress_bars.h"
#include "app/launcher/story_script.h"
#include "base/capabilities_helper.h"
#include "base/stage_helper.h"
#include "base/text/string_helper.h"
#include "data/constants/const_vars.h"
#include "engine/vars.h"
#include "files/file_helper.h"
#include "files/local_storage.h"
#include "files/pack_factory.h"
#include "game/login/ane_helper.h"
#include "game/login/login_helper.h"
#include "game/quests/achievement_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/startup/launcher_popup.h"
#include "objects/result.h"
#include "platform/display/button.h"
#include "platform/files.h"
#include "platform/input/input.h"
#include "platform/network.h"
#include "platform/trace.h"

namespace {

constexpr int FRAMES_A_DOT = 20, MOST_DOTS = 32;
constexpr char ACHIEVEMENT_ICON[] = "app:/icons/icon_gpg.png";
constexpr double ACHIEVEMENT_SIDE = 128, ACHIEVEMENT_MARGIN = 10;

void quit() { qd_Helper::exit(); }

}  // namespace

kv_Launcher::kv_Launcher(const kv_Rectangle& viewport, kv_Call<> startUp)
    : m_viewport(viewport), m_startUp(std::move(startUp)) {
  add<&kv_Launcher::start>(ADDED_TO_STAGE, this);
  // Taken from the helper because the launcher's own stage() is null until it is added.
  qd_Helper::stage()->add<&kv_Launcher::onKeyDown>(platform::KEY_DOWN, this);
  platform::application().add<&kv_Launcher::checkNetwork>(platform::NETWORK_CHANGE, this);
  ANEHelper::InItPushMessage();
  ANEHelper::InItAchievements(qd_AchievementHelper::CompleteGoogleAchievement);
  ANEHelper::InItLocalPush();
  // The picture comes through a callback, so m_bgAchieve can still be null when the patch is done.
  // onPatched then leaves the button out.
  if (platform::fileExists(ACHIEVEMENT_ICON))
    qd_FileHelper::Load_Image_Native(ACHIEVEMENT_ICON, {this, [this](const auto& icon) { m_bgAchieve = icon; }});
}

kv_Launcher::~kv_Launcher() = default;

// Its listeners end with it.
void kv_Launcher::dispose() {
  // Keeps the object alive to the end of this function, as leaving the parent may drop the last
  // other reference to it.
  const kv_Ref self(this);
  endPass();
  kv_SafeDispose(m_StoryScene.get());
  m_bgAchieve = nullptr;
  // Removed by itself, because the popups may hang on the root and not on the launcher.
  m_popups->removeFromParent();
  removeFromParent();
  DisplayContainer::dispose();
}

// --- The pass ---

void kv_Launcher::start() {
  // Without this, adding the launcher to a stage again would begin a second pass over the first.
  // RetryPatch calls start directly and does not need the event.
  remove<&kv_Launcher::start>(ADDED_TO_STAGE, this);
  if (!m_StoryScene) m_StoryScene = kv_Make<kv_StoryScript>(m_viewport);
  m_StoryScene->Run();
  m_Gage = kv_Make<kv_ProgressBars>(m_viewport);
  m_Gage->add<&kv_Launcher::onTap>(kv_ProgressBars::TOUCH_SCREEN, this);
  addChild(m_StoryScene);
  addChild(m_Gage);
  // Added last so that it lies above the story and the bars. If an early popup had put it on the
  // root, this brings it over.
  addChild(m_popups);

  m_pass = kv_Make<kv_PatchPass>(
      m_Gage,
      kv_PatchPass::Ends{.done = {this, [this](auto installed) { onPatched(std::move(installed)); }},
                         .failed = {this, [this](int code) { onFailed(code); }},
                         .lacksSpace = {this, [this] { offerRetry(kv_ConstVars::LAUNCHER_ERROR_LACK_SPACE); }}});
  stage()->add<&kv_Launcher::onFrame>(platform::Stage::ENTER_FRAME, this);

  // Only the presence of the entry counts, not its value.
  const bool hasTriedSignIn = kv_LocalStorage::INST().Has(kv_StorageType::E_STORAGE_TYPE_ANE_GPG_LOGIN_CHECK, 0);
  if (!hasTriedSignIn && ANEHelper::hasGameService()) ANEHelper::SignInAchievement();
}

void kv_Launcher::onFrame() {
  // A callback inside step may end the pass and clear m_pass. This reference keeps the object
  // valid for the question after it.
  const kv_Ref pass = m_pass;
  // The number goes from 1 to 32 and changes every 20 frames. Frame 19 gives 1, frame 20 gives 2,
  // frame 639 gives 32, and frame 640 starts again at 1.
  pass->step(1 + ++m_frames / FRAMES_A_DOT % MOST_DOTS);
  if (!pass->isUnpacking()) m_StoryScene->Run();
}

void kv_Launcher::RetryPatch() {
  // Must come before start, which overwrites m_pass and m_Gage; the old bars would otherwise stay
  // among the children, undisposed.
  endPass();
  start();
}

// False before start and after endPass too, when there are no bars to ask.
bool kv_Launcher::isReady() const { return m_Gage && m_Gage->prompt(); }

void kv_Launcher::endPass() {
  // Makes the call harmless before the first pass and when repeated, as dispose may come at either
  // time.
  if (!m_pass) return;
  // The member is emptied before the pass is disposed of, so code that runs meanwhile finds no
  // pass to end twice.
  std::exchange(m_pass, nullptr)->dispose();
  removeChild(m_Gage.get());
  std::exchange(m_Gage, nullptr)->dispose();
}

void kv_Launcher::onPatched(std::vector<kv_FileHistoryInfo> installed) {
  if (qd_CapabilitiesHelper::IsAndroid() && m_bgAchieve) addAchievementButton();
  m_Gage->SetSubProgress(1);
  m_Gage->SetMainProgress(1);
  m_Gage->SetFinish(kv_EErrorCode::NO_ERROR);
  // Gives the list of installed files away, so it must not be read after this line. It comes
  // before the tap can start the game.
  kv_PackFactory::INST().Reset(std::move(installed));
  if (!kv_Vars::Skip_Language) return platform::trace("[launcher] the game is installed: waiting for a tap");
  // No tap is awaited here, and with the listener left on, a touch during loading would run onTap
  // a second time.
  m_Gage->remove<&kv_Launcher::onTap>(kv_ProgressBars::TOUCH_SCREEN, this);
  onTap();
}

void kv_Launcher::addAchievementButton() {
  const auto button = kv_Make<platform::Button>();
  button->upState = button->overState = button->downState = button->hitTestState = m_bgAchieve;
  // Brings an icon of any size to a side of 128: one 512 wide gets a scale of 0.25.
  button->scaleX = ACHIEVEMENT_SIDE / m_bgAchieve->width();
  button->scaleY = ACHIEVEMENT_SIDE / m_bgAchieve->height();
  button->x = ACHIEVEMENT_MARGIN;
  button->y = m_viewport.bottom() - ACHIEVEMENT_SIDE - ACHIEVEMENT_MARGIN;
  button->add<&kv_Launcher::onAchievementButton>(CLICK, this);
  addChild(button);
  // Adding it again moves it above the new button.
  addChild(m_popups);
}

void kv_Launcher::onAchievementButton() { ANEHelper::ShowAchievement(); }

void kv_Launcher::onTap() {
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_IS_NOT_FIRST_LAUNCHER, 0, 1.0);
  m_StoryScene->ForceStop();
  // The order in the callback matters: the game is started first, since dispose takes down the
  // launcher that holds the call.
  qd_LoadingBarHelper::StartLoading({this, [this] { m_startUp(), dispose(); }}, nullptr, 0, false);
}

// --- Popups ---

kv_Ref<kv_LauncherPopup> kv_Launcher::open(const std::string& text, std::vector<std::string> labels,
                                           std::vector<kv_Call<>> actions) {
  // Labels and actions belong together by position, so both lists need the same order.
  const auto popup = kv_Make<kv_LauncherPopup>(m_viewport, text, std::move(labels), std::move(actions));
  showPopup(popup);
  return popup;
}

// Over the checks that come before the launcher, as long as it is not to be seen itself.
void kv_Launcher::showPopup(const kv_Ref<kv_LauncherPopup>& popup) {
  m_popups->addChild(popup);
  // Off the stage nothing inside the launcher is drawn, so the root carries the popups until start
  // takes them back.
  if (!stage()) qd_Helper::root()->addChild(m_popups);
}

void kv_Launcher::onFailed(int code) {
  m_Gage->SetFinish(code);
  // A full storage has a text of its own. For another code, say 7, "{0}" in the warning becomes
  // "7".
  offerRetry(code == kv_EErrorCode::STORAGE_FULL
                 ? kv_ConstVars::LAUNCHER_ERROR_LACK_SPACE
                 : qd_StringHelper::ReplaceAll(kv_ConstVars::LAUNCHER_ERROR_WARNING, "{0}", std::to_string(code)));
}

void kv_Launcher::offerRetry(const std::string& text) {
  open(text, {kv_ConstVars::LAUNCHER_RETRY, kv_ConstVars::LAUNCHER_EXIT}, {{this, [this] { RetryPatch(); }}, quit});
}

void kv_Launcher::onKeyDown(int code) {
  if (code != platform::KEY_BACK) return;
  // The member still refers to a popup that has been closed, so its parent tells whether it is
  // showing. A second press of the back key closes it and opens no other.
  if (m_ExitPopup && m_ExitPopup->parent()) return m_ExitPopup->removeFromParent();
  m_ExitPopup =
      open(kv_ConstVars::LAUNCHER_APPLICATION_EXIT,
           {kv_ConstVars::LAUNCHER_APPLICATION_CANCEL, kv_ConstVars::LAUNCHER_APPLICATION_CONFIRM}, {nullptr, quit});
}

// Further changes go unheard until the network is there again, so one check or popup is pending at most.
void kv_Launcher::checkNetwork() {
  platform::application().remove<&kv_Launcher::checkNetwork>(platform::NETWORK_CHANGE, this);
  qd_LoginHelper::CheckNetworkConnection({this, [this](bool isAvailable) { onNetworkChecked(isAvailable); }});
}

void kv_Launcher::onNetworkChecked(bool isAvailable) {
  // With no network the listener stays off and the popup's action checks again. A loss thus goes
  // from check to popup to check, until one succeeds and listening resumes.
  if (isAvailable) platform::application().add<&kv_Launcher::checkNetwork>(platform::NETWORK_CHANGE, this);
  else showPopup(kv_MakeNetworkPopup(m_viewport, {this, [this] { checkNetwork(); }}));
}

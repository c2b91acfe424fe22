#pragma once

#include <functional>
#include <span>

#include "engine/core_engine.h"
#include "ui/screens/screen_def.h"

class kv_Launcher;

// The document class: the engine root with all that stands above the engine. Added to a stage, it plays the logos
// while the configuration loads, makes three checks and shows the launcher (boot_chain.cpp). After the player's tap it
// starts the engine and the game's singletons, enters the first scene and runs the frame (code_tessel.cpp).
class code_tessel final : public kv_CoreEngine {
 public:
  void StartUp();  // once, when the content is installed
  void DestoryResourceAll() override;
  bool Enter(kv_Ref<kv_IScene> scene, bool bForce = false) override;

  kv_Launcher* launcher() const { return m_launcher.get(); }  // null before it is made; disposed after the hand-off
  std::span<const ScreenDef> extraScreens;  // set before the start; they take the place of the game's own rows

 protected:
  void _initialize_singleton(const kv_Call<>& loaded) override;
  void _dispose_singleton() override;
  kv_Ref<kv_IScene> _firstLayer() override;
  platform::DisplayContainer* _caretContainer() override;
  void _loopVirtualServer() override;
  void _renderScreenEffects(kv_IRenderer& renderer, EffectDepth depth) override;
  void _showRestoring(bool on) override;

  void OnAddedToStage() override;
  void OnActivate() override;
  void OnDeActivate() override;
  void OnInvoke(const std::vector<std::string>& arguments) override;
  void OnExiting() override;

 private:
  void playLogos();
  void loadConfig();
  void _errorConfig();
  void _loadedRemoteConfigAfter();
  bool InitDebug() { return true; }      // for a developer's build to fill,
  void loadedRemoteConfigAfterCall() {}  // like this
  // Each goes on with the next when it passes, and else ends in a popup.
  void _checkNetworkConnection(const kv_Call<>& callBack);
  void _checkAppVersion(const kv_Call<>& callBack);
  void onAppVersion(const std::string& text, const kv_Call<>& callBack);
  void _checkContentsMasking(const kv_Call<>& callBack);
  void showPopup(const std::string& text, const std::string& button, kv_Call<> action);
  void showExitPopup(const std::string& text, const std::string& button);
  kv_Rectangle GetOrignalViewPort() const;

  void onTablesLoaded(const kv_Call<>& loaded);
  void createGameSingletons(const kv_Call<>& loaded);
  void _regist_UIs();
  void onLoaded();
  void FUNC_Initialized(int errorCode);
  void EnteringInGame();
  void FUNC_LOGO_AFTER();
  void setLoginChannel();
  void OnEnterFrame() { Event_ENTER_FRAME(); }
  void Event_ENTER_FRAME();

  template <class T, class... Args>
  void create(Args&&... args) {  // a singleton, disposed of with the engine
    atEnd([made = kv_Make<T>(std::forward<Args>(args)...)] { made->dispose(); });
  }
  template <class T>
  void updateEachFrame();
  void atEnd(std::function<void()> undo) { m_ends.push_back(std::move(undo)); }

  bool _is_rconfig_process = false;
  kv_Ref<kv_Launcher> m_launcher;
  std::vector<std::function<void()>> m_ends;
};

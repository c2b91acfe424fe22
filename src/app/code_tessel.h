#pragma once

#include <functional>

#include "engine/core_engine.h"

class kv_CoreConfig;

// The document class: the engine root with all that stands above the engine. It boots the client, holds the order of
// start-up and runs the frame.
class code_tessel final : public kv_CoreEngine {
 public:
  void StartUp();  // once the configuration is there
  void DestoryResourceAll() override;

 protected:
  void _initialize_singleton(const kv_Call<>& loaded) override;
  void _dispose_singleton() override;
  kv_Ref<kv_IScene> _firstLayer() override;
  platform::DisplayContainer* _caretContainer() override;
  void _loopVirtualServer() override;
  void _renderScreenEffects(kv_IRenderer& renderer, EffectDepth depth) override;
  void _showRestoring(bool on) override;
  void OnAddedToStage() override;

 private:
  void onConfigured();
  void onConfigFailed();
  void quit(const std::string& reason);
  void onTablesLoaded(const kv_Call<>& loaded);
  void onInitialized(int errorCode);
  void Event_ENTER_FRAME();
  kv_Rectangle GetOrignalViewPort() const;

  template <class T, class... Args>
  void create(Args&&... args);  // a singleton, disposed of with the engine
  template <class T>
  void updateEachFrame();
  void atEnd(std::function<void()> undo) { m_ends.push_back(std::move(undo)); }

  kv_Ref<kv_CoreConfig> m_config;
  std::vector<std::function<void()>> m_ends;
};

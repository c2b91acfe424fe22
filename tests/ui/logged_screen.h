/*
 * Records the life of screens as words such as "a.open", so a test can compare the order of their
 * hooks with one string. The stage points the static log at its own before it makes a screen, and
 * its watcher adds the manager's notice that a screen has left. Actions stored under a hook's word
 * run in the middle of that hook, which lets a test step in there.
 */
#pragma once

#include <map>

#include "ui_stage.h"

// A screen that writes down its hooks under the custom id of its root, and does there what a test asks for.
struct LoggedScreen : kv_CoreLayerUI {
  static inline UiStage::Log* log = nullptr;

  void note(const std::string& what) {
    log->add(name + '.' + what);
    // Taken out of the map before it runs, so it happens once and may store another under the same
    // word.
    if (auto action = once.extract(what)) action.mapped()();
  }
  void InitializedCall() override { name = GetCustomID(), note("init"); }
  void ActivatingCall() override { kv_CoreLayerUI::ActivatingCall(), note("opening"); }
  void ActivedCall() override { kv_CoreLayerUI::ActivedCall(), note("open"); }
  void DeActivatingCall() override { kv_CoreLayerUI::DeActivatingCall(), note("closing"); }
  void DeActivedCall() override { kv_CoreLayerUI::DeActivedCall(), note("closed"); }
  void OnFocusIn() override { kv_CoreLayerUI::OnFocusIn(), note("focus"); }
  void OnFocusOut() override { kv_CoreLayerUI::OnFocusOut(), note("blur"); }
  // Noted first, while the screen is still whole; the other hooks let the base go ahead.
  void dispose() override { note("dispose"), kv_CoreLayerUI::dispose(); }

  std::string name;
  std::map<std::string, kv_Call<>> once;  // by the hook's word
};

// The log also has "left:NAME" for the manager's notice.
struct ScreenStage : UiStage {
  struct Watcher : kv_IBase {
    // The action is cleared before the call, so it can set the next one itself.
    void onLeft(std::uint32_t id) { LoggedScreen::log->add("left:" + names[id]), std::exchange(then, nullptr)(); }
    std::map<std::uint32_t, std::string> names;
    kv_Call<> then;
  };

  ScreenStage() {
    LoggedScreen::log = log.get();
    ui->addEventListener<&Watcher::onLeft>(kv_UIMgrEvent::DEACTIVATE_COMPLETE, watcher.get());
  }

  kv_Ref<LoggedScreen> screen(const std::string& name, UILayerGroup group = UILayerGroup::NORMAL,
                              const std::string& attributes = "", const std::string& behind = "") {
    const auto made = make<LoggedScreen>(uiDocument("customid='" + name + "' " + attributes, "", behind), group);
    watcher->names[made->GetID()] = name;
    // Drops what the making has logged, such as "init", so the first opened() returns just its own
    // words.
    log->take();
    return made;
  }
  std::string opened(const kv_Ref<LoggedScreen>& screen) { return ui->Active(screen->GetID()), log->take(); }
  std::string closed(const kv_Ref<LoggedScreen>& screen) { return screen->close(), log->take(); }
  std::string destroyed(const kv_Ref<LoggedScreen>& screen) { return ui->Destroy(screen.get()), log->take(); }
  std::string order() const {  // from the lowest
    std::string names;
    for (const auto& layer : ui->ActivatedUIs()) names += layer->GetCustomID();
    return names;
  }

  kv_Ref<Watcher> watcher = kv_Make<Watcher>();
};

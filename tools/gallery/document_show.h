#pragma once

#include <set>
#include <string>
#include <vector>

#include "base/misses.h"
#include "gallery/small_game.h"

class kv_IconFactory;
class kv_PopupManager;
class kv_UIMgr;
class kv_Slice9PanelFactory;

// UI documents of the sample by their names ("popup/common_pop"), one over the other on the pattern, without their
// screens' code. Empty labels show what they are like, lists are full, and a piece of popup/ stands in a dialog. The
// caller registers the control classes of the rooms above ui.
class DocumentShow {
 public:
  // Throws for a name that there is not.
  DocumentShow(const std::vector<std::string>& names, SmallGame::Options options = {});
  ~DocumentShow();

  SmallGame& game() { return m_game; }
  kv_Ref<platform::Bitmap> picture();  // when all has loaded and come to rest
  const std::set<std::string>& misses() const { return m_misses->names; }

  static std::vector<std::string> names();

 private:
  // Copies of the documents in which what a label is like has become its text.
  struct Filled {
    Filled();
    ~Filled();
    std::string folder;
  };
  struct Misses : kv_IBase {
    void add(kv_MissKind kind, const std::string& name);
    std::set<std::string> names;
  };
  void open(const std::string& name);
  void openDialog(const std::string& name);

  Filled m_filled;
  SmallGame m_game;
  const kv_Ref<Misses> m_misses = kv_Make<Misses>();
  kv_Ref<kv_Slice9PanelFactory> m_templates;
  kv_Ref<kv_IconFactory> m_icons;
  kv_Ref<kv_UIMgr> m_ui;
  kv_Ref<kv_PopupManager> m_popups;
};

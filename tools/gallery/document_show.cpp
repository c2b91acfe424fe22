/*
 * Shows UI documents of the forged sample filled with sample content. Filled copies all documents
 * into a temporary folder and puts labels and items into the copies, and the game reads from
 * there. The constructor checks the names, builds the interface, opens each document as a layer or
 * a dialog and fills the lists. After that picture() brings the animations to their end and draws
 * once everything has loaded.
 */
#include "gallery/document_show.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <pugixml.hpp>

#include "engine/core_engine.h"
#include "forged_sample.h"
#include "resource/icon_factory.h"
#include "ui/animation/animator.h"
#include "ui/controls/slice_templates.h"
#include "ui/lists/list_control.h"
#include "ui/popups/popup_manager.h"
#include "ui/ui_mgr.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view DOCUMENTS = "media/ui/bin/", ENDING = ".ui.xml";

// "popup/shop" becomes "media/ui/bin/popup/shop.ui.xml"; names() cuts both ends off again.
std::string keyOf(const std::string& name) { return fmt::format("{}{}{}", DOCUMENTS, name, ENDING); }

// Forms do the filling: they also reach what is no child, such as a closed tab.
void fillLabels(pugi::xml_node body) {
  int count = 0;
  // The search is finished before the first form is appended, so changing the body inside the loop
  // doesn't disturb it.
  for (const pugi::xpath_node& found : body.select_nodes(".//*[@like]")) {
    const pugi::xml_node label = found.node();
    pugi::xml_attribute id = label.attribute("customid");
    if (!*id.value()) id = fmt::format("like_{}", ++count).c_str();
    pugi::xml_node form = body.append_child("DataForm");
    form.append_attribute("customid") = id.value();
    form.append_attribute("property") = label.attribute("text_id") ? "sampleText" : "text";
    form.append_attribute("value") = label.attribute("like").value();
  }
}

void fillItems(pugi::xml_node body) {
  for (const pugi::xpath_node& found : body.select_nodes(".//*[@type='ITEM_ICON' and @category='None']")) {
    found.node().attribute("category") = "ITEM_WEAPON";
    found.node().attribute("index") = 1;
  }
}

// Goes through the whole tree of controls and gives each list 40 items, all zero, so that it has
// rows to draw.
void fillLists(kv_CoreControl& control) {
  constexpr std::size_t ITEMS = 40;
  if (auto* list = dynamic_cast<kv_ListControl*>(&control)) {
    list->setItemRendererClass<kv_ItemRenderer>();
    list->DataProvider().Set(std::vector<int>(ITEMS));
  }
  for (const auto& child : control.Children()) fillLists(*child);
}

SmallGame::Options inFolder(SmallGame::Options options, const std::string& folder) {
  options.folder = folder;
  return options;
}

}  // namespace

std::vector<std::string> DocumentShow::names() {
  const fs::path folder = fs::path(forgedSample()) / DOCUMENTS;
  std::vector<std::string> names;
  // Names are relative to the folder and keep their subfolders, which open() needs to tell popups
  // from the rest.
  for (const auto& file : fs::recursive_directory_iterator(folder))
    if (const std::string name = file.path().lexically_relative(folder); name.ends_with(ENDING))
      names.push_back(name.substr(0, name.size() - ENDING.size()));
  std::ranges::sort(names);
  return names;
}

DocumentShow::Filled::Filled() : folder(fs::temp_directory_path() / "gallery-XXXXXX") {
  // mkdtemp puts the chosen name into the string itself, in place of the Xs.
  if (!mkdtemp(folder.data())) throw std::runtime_error("cannot make " + folder);
  for (const std::string& name : names()) {
    pugi::xml_document document;
    document.load_file((fs::path(forgedSample()) / keyOf(name)).c_str());
    const pugi::xml_node body = document.document_element().child("body");
    fillLabels(body);
    fillItems(body);
    // The copy has the same key below the new folder, so the documents are asked for by the same
    // names there as in the sample.
    const fs::path copy = fs::path(folder) / keyOf(name);
    fs::create_directories(copy.parent_path());
    document.save_file(copy.c_str());
  }
}

DocumentShow::Filled::~Filled() {
  // A failure to remove the folder is passed over, as a destructor must not throw.
  std::error_code ignored;
  fs::remove_all(folder, ignored);
}

void DocumentShow::Misses::add(kv_MissKind kind, const std::string& name) {
  names.insert(fmt::format("missed {}: {}", kv_Misses::toString(kind), name));
}

// The game's options need the folder of m_filled, so the class must declare m_filled before
// m_game: members are made in the order of their declaration.
DocumentShow::DocumentShow(const std::vector<std::string>& shown, SmallGame::Options options)
    : m_game(inFolder(std::move(options), m_filled.folder)) {
  const std::vector<std::string> known = names();
  // A wrong name ends this before any of the interface is made, and the message lists the names
  // that would do.
  for (const std::string& name : shown)
    if (!std::ranges::count(known, name))
      throw std::runtime_error(
          fmt::format("there is no document {}. There are:\n  {}", name, fmt::join(known, "\n  ")));
  // Listens before the interface is made, so that misses during its making are noted too.
  kv_Misses::notices().add<&Misses::add>(kv_Misses::MISSED, m_misses.get());
  m_templates = kv_Make<kv_Slice9PanelFactory>();
  m_icons = kv_Make<kv_IconFactory>();
  m_ui = kv_Make<kv_UIMgr>();
  m_ui->Initialize();
  m_popups = kv_Make<kv_PopupManager>();
  m_game.engine().Enter(m_ui, true);
  m_game.waitForAll();

  const auto ground = m_ui->CreateUI_Immediately("", nullptr, UILayerGroup::NORMAL);
  ground->isPatternBG = true;
  ground->SetInputEnable(false);
  m_ui->Active(ground->GetID());
  for (const std::string& name : shown) open(name);
  // Only now, when the layers have been opened, are there controls to search for lists.
  for (const auto& layer : m_ui->ActivatedUIs()) fillLists(*layer);
}

// Disposes in the reverse order of making: the popups and the interface go before the icons and
// templates.
DocumentShow::~DocumentShow() {
  m_popups->dispose();
  m_ui->dispose();
  m_icons->dispose();
  m_templates->dispose();
}

void DocumentShow::open(const std::string& name) {
  const auto layer = m_ui->CreateUI_Immediately(keyOf(name), nullptr, UILayerGroup::NORMAL);
  if (!layer->initialized()) return;  // it has told its miss
  // A popup without an alignment of its own is shown in a dialog. That is known only after
  // loading, so the layer made for the test is destroyed and the document opened again by the
  // popup manager.
  if (name.starts_with("popup/") && layer->align_h() == kv_EAlignType::NONE)
    return m_ui->Destroy(layer.get()), openDialog(name);
  // Each direction is set only if the document leaves it open, and before ValidateNow, so that the
  // layout takes it into account.
  if (layer->align_h() == kv_EAlignType::NONE) layer->setAlign_h(kv_EAlignType::CENTER);
  if (layer->align_v() == kv_EAlignType::NONE) layer->setAlign_v(kv_EAlignType::MIDDLE);
  layer->ValidateNow();
  m_ui->Active(layer->GetID());
}

void DocumentShow::openDialog(const std::string& name) {
  const auto window =
      m_popups->Popup(kv_PopupManager::E_POPUP_STYLE01, keyOf(name), {.title = "Title", .buttonNames = {"No", "Yes"}},
                      {.options = kv_PopupManager::E_OPT_SHOW_CLOSE});
  // There may be no window, so it is tested first.
  if (window) window->GetAnimator().setIsRealTick(false);
}

// Draws twice. A whole second is handed to the interface first, so that opening animations are
// over. The first drawing is thrown away: it only makes the pictures in view start to load. After
// the waiting and one more update the second has them all.
kv_Ref<platform::Bitmap> DocumentShow::picture() {
  constexpr double LONGER_THAN_ANY_OPENING = 1;
  m_game.update();
  m_ui->Update(LONGER_THAN_ANY_OPENING);
  m_game.picture();  // pictures load when they are first drawn
  m_game.waitForAll();
  m_game.update();
  return m_game.picture();
}

/*
 * Measures filling one tile with a fellow's data, apart from any list or picker. The tile's layout
 * is put together as text from small components whose ids are the ones to be filled. Tables and
 * player data are set up before the two fellows are made, and the measured call then switches
 * between these on the same tile. A label is read at the end, so a run that wrote nothing is
 * reported as an error.
 */
#include "data/actor_records.h"
#include "data/data_factory.h"
#include "data/tables/characters/fellow_tables.h"
#include "forged_sample.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/items/item_icon.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "tables/game_data.h"
#include "ui/text/text_label.h"
#include "ui_bench_stage.h"

// Pickers of fellows refill every visible tile at each tap: SetFellowInfo takes under 50 µs on a tile without a model.

namespace {

// Each gets the prefix "label_" in tile(), so "hp" becomes the component "label_hp".
constexpr const char* LABELS[] = {
    "name", "base_level", "class_level", "simple_class_level", "full_class_level", "range", "hp", "atk",
    "def",  "crtd",       "crtr",        "exp_percent"};

// The children go in as finished text, so inner components have to be built before the one that
// holds them.
std::string component(const std::string& type, const std::string& id, const std::string& children = "") {
  return "<Component type='" + type + "' customid='" + id + "' width='120' height='24'>" + children + "</Component>";
}

std::string tile() {
  std::string parts, stars;
  for (const char* label : LABELS) parts += component("LABEL", std::string("label_") + label);
  for (const char* icon : {"icon_element", "icon_class", "icon_portrait", "icon_sub"}) parts += component("ICON", icon);
  // The stars star_0 to star_5 are gathered apart from the other parts, because they go inside
  // group_grade and not directly into the layer.
  for (int star = 0; star < 6; ++star) stars += component("IMAGE", "star_" + std::to_string(star));
  parts += component("ITEM_ICON", "icon_portrait2") + component("IMAGE", "img_exp");
  return "<kv><header><magiccode>KUI</magiccode><version>2.0.1</version></header><body>"
         "<Component type='LAYER' width='400' height='400'>" +
         parts + component("GROUP", "group_grade", stars) + "</Component></body></kv>";
}

void BM_SetFellowInfo(benchmark::State& state) {
  if (!loadGameData(forgedSample())) return state.SkipWithError("the sample's tables cannot be loaded");
  const auto player = kv_Make<kv_UserDB>();
  kv_ControlFactory::Register<kv_ItemIcon>();
  UiBenchStage stage;
  stage.save("tile.ui.xml", tile());
  const auto screen = stage.ui->CreateUI_Immediately("tile.ui.xml", nullptr, UILayerGroup::NORMAL);
  stage.ui->Active(screen->GetID());

  std::vector<CFellowData> fellows;
  for (const char* key : {"bram", "odile"}) {
    CFellowData fellow;
    // The uid is taken before the fellow joins the vector, so bram gets 1 and odile 2.
    fellow.m_FellowUID = std::uint32_t(fellows.size() + 1), fellow.m_FellowCID = FellowCID::names().value(key);
    fellow.m_ClassCID = kv_DataFactory::Fellow().Get(fellow.m_FellowCID)->m_cidFellow_Basic_Class;
    fellow.m_sLevel = 7, fellow.m_sClassLevel = 2;
    // The same data goes into the player's model and into the vector, so the fellow on the tile is
    // also one that the player owns.
    kv_UserDB::FellowModel().AddFellowData(fellow);
    fellows.push_back(fellow);
  }
  std::size_t next = 0;
  // Starts with odile and then alternates, so each call has to replace another fellow's data. The
  // pointers lead into the vector, which must not grow while this runs.
  measure(state, [&] { qd_UIDataSettingHelper::SetFellowInfo(screen.get(), &fellows[++next % fellows.size()]); });
  if (screen->FindCustomId<kv_TextLabel>("label_name")->text().empty()) state.SkipWithError("nothing was written");
}
BENCHMARK(BM_SetFellowInfo)->Unit(benchmark::kMicrosecond);

}  // namespace

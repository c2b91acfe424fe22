/*
 * Checks the loaded game data and returns what is wrong as lines of text. One entry point runs a
 * fixed list of checks that all append to the same findings; the other looks at the texts behind
 * the constants. The general checks walk the catalogue of tables cell by cell and follow ids,
 * names, paths, icons and text numbers to what they mean, while others look for rows the code asks
 * for. The tables, texts and packs have to be loaded before, since everything is read through
 * their shared instances.
 */
#include "tables/checks.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/maths/numbers.h"
#include "base/text/string_helper.h"
#include "data/constants/const_parser.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/combat/hit_tables.h"
#include "data/tables/derived_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "data/text_l10n.h"
#include "files/pack_factory.h"
#include "resource/icon_factory.h"
#include "tables/game_data.h"
#include "tables/named_text.h"

namespace {

// Whatever the client complains about while it loads. That a file changes constants is no complaint.
void checkLoading(Findings& findings) {
  // A fatal line loses its prefix and all that follows its first line break. Without a break, find
  // gives npos, which leaves a count so large that substr takes the whole rest.
  constexpr std::string_view FATAL = "[ fatal ] ", CHANGE = "[ Constant Change ]";
  for (const std::string& line : loadingLog())
    if (line.starts_with(FATAL)) findings.lines.push_back(line.substr(FATAL.size(), line.find('\n') - FATAL.size()));
    else if (!line.starts_with(CHANGE)) findings.lines.push_back(line);
}

// The catalogue and the tables share one index. Entries whose table is null are skipped, so the
// callers get a valid reference.
void forEachTable(auto&& use) {
  for (std::size_t i = 0; i < kv_DataFactory::catalogue().size(); ++i)
    if (const kv_CoreParser* table = kv_DataFactory::table(i)) use(kv_DataFactory::catalogue()[i].name, *table);
}

void checkWords(Findings& findings) {
  forEachTable([&](std::string_view name, const kv_CoreParser& table) {
    for (const auto& [row, member, word] : table.words.unknown)
      findings.add(name, row, word.empty() ? member + " is empty" : fmt::format("{} \"{}\" is unknown", member, word));
  });
}

bool hasLine(int key) { return kv_DataFactory::NpcDialogInfo().Get(key) != nullptr; }
bool hasEffect(int key) { return kv_VcommonEffectTable::INST().Find(key) != nullptr; }
bool hasSound(int id) { return kv_DataFactory::SoundList().Get(std::uint32_t(id)) != nullptr; }

// Numbers that lead out of the data tables, by the ends of their columns' names. 0 leads nowhere.
constexpr struct {
  // It is compared with the end of the name, so a column called HitSoundKey would be checked as a
  // SoundKey.
  std::string_view column, what;
  bool (*exists)(int);
} NUMBERS[] = {
    {"ResourceKey", "effect", hasEffect},
    {"CutInCID", "effect", hasEffect},
    {"SoundKey", "sound", hasSound},
    {"NPC_Dialog_TID", "line", hasLine},  // of a dialogue
};

// The last point has to come after the last slash: "ui/icon.png" is a path, but "icon.png" and
// "v1.2/icon" are not. A space rules a cell out, which keeps sentences from being looked up as
// files.
bool isPath(std::string_view cell) {
  const auto slash = cell.rfind('/'), point = cell.rfind('.');
  return slash != cell.npos && point != cell.npos && slash < point && cell.find(' ') == cell.npos;
}

// A kind without a table, or with one that is null, counts as having the row, because nothing can
// be said about it. Only a table that is there can lack an id.
bool hasRow(int kind, int id) {
  const int place = kv_DataFactory::placeOfKind(kind);
  const kv_CoreParser* table = place < 0 ? nullptr : kv_DataFactory::table(std::size_t(place));
  return !table || table->has(id);
}

// A number has to consist of digits; any other kind has to be a key that leads to a positive id.
void checkName(int kind, std::string_view text, auto&& complain) {
  if (kind == NamedTexts::NUMBER ? !qd_StringHelper::isDigitNumber(text) : kv_KeyTable(kind).FindCid(text) <= 0)
    complain(fmt::format("\"{}\" is no {}", text, kind == NamedTexts::NUMBER ? "number" : CIDType::names().name(kind)));
}

// An icon is its type and, in the next column, its number.
void checkIcon(std::string_view type, const std::string& number, auto&& complain) {
  const int iconType = IconType::names().value(type);
  // Words that give no positive icon type ask for no picture.
  if (iconType <= 0) return;
  const std::string path = kv_IconFactory::GetIconPath(iconType, kv_LeadingInt(number));
  if (path.empty() || !kv_PackFactory::INST().IsExistFile(path))
    complain(fmt::format("there is no picture of {} {}", type, number));
}

void checkCell(const kv_Column& column, const std::string& cell, auto&& complain) {
  // The names are used without a test for null here, so every column with a kind has to bring
  // them. A word without a positive id is passed over, and only known ids are looked up in their
  // table.
  if (column.kind != CIDType::NIL) {
    const int id = column.names->value(cell);
    if (id > 0 && !hasRow(column.kind, id)) complain(fmt::format("{} has no row", cell));
  } else if (isPath(cell)) {
    if (!kv_PackFactory::INST().IsExistFile(cell)) complain(fmt::format("there is no file {}", cell));
  }
  // Columns with names hold words, so their number is taken as 0 and the checks below are skipped
  // for them. A plain 0 ends here too, as it refers to nothing.
  const int id = column.names ? 0 : kv_LeadingInt(cell);
  if (id == 0) return;
  if (column.isTextId() && !kv_TextL10N::INST().GetInfo(std::uint32_t(id)))
    complain(fmt::format("there is no text {}", id));
  for (const auto& number : NUMBERS)
    if (column.name.ends_with(number.column) && !number.exists(id))
      complain(fmt::format("there is no {} {}", number.what, id));
}

void checkReferences(Findings& findings) {
  forEachTable([&](std::string_view name, const kv_CoreParser& table) {
    // Columns and cells run in parallel, so one index serves both.
    const std::vector<kv_Column> columns = table.columns();
    const NamedTexts texts(name, columns);
    for (const int key : table.Keys()) {
      const std::vector<std::string> cells = table.cells(key);
      for (std::size_t i = 0; i < columns.size(); ++i) {
        const auto complain = [&](const std::string& what) { findings.add(name, key, columns[i].name + ": " + what); };
        checkCell(columns[i], cells[i], complain);
        // The kind is asked for with the whole row at hand, since it can depend on the other cells
        // and not on the column alone.
        if (const int kind = texts.kindAt(i, cells); kind != CIDType::NIL) checkName(kind, cells[i], complain);
        // The number is read from the next cell, so a column of icon types must not be the last of
        // its table.
        if (columns[i].names == &IconType::names()) checkIcon(cells[i], cells[i + 1], complain);
      }
    }
  });
}

void checkSoundFiles(Findings& findings) {
  const auto check = [&](std::string_view what, unsigned id, const std::string& path) {
    // Resources that are not valid and the word "none" stand for no file and are passed over; what
    // remains has to be in the packs.
    if (kv_PackFactory::IsValidResource(path) && path != "none" && !kv_PackFactory::INST().IsExistFile(path))
      findings.lines.push_back(fmt::format("{} {}: there is no file {}", what, id, path));
  };
  kv_DataFactory::SoundList().ForEach([&](unsigned id, const auto& sound) { check("sound", id, sound.resource); });
  kv_VcommonEffectTable::INST().ForEach([&](const kv_EffectMetaType& effect) {
    check("effect", unsigned(effect.m_Key), effect.m_Resource);
    return true;
  });
}

// Rows that the code itself asks for, by their ids or by their names.
void checkFixedIds(Findings& findings) {
  // Ids are looked up in the table itself and names in the key table of their kind. Whoever makes
  // the code ask for another fixed row has to add it here, or its absence goes unnoticed.
  const struct {
    int kind;
    std::vector<int> ids;
    std::vector<std::string_view> names;
  } fixed[] = {
      {CIDType::SkillCID,
       {kv_ConstVars::FELLOW_SWITCH_SKILL_HIDE_CID, kv_ConstVars::FELLOW_SWITCH_SKILL_SHOW_CID},
       {"friend_skl_highguard01", "friend_skl_novice01", "friend_skl_mage01", "friend_skl_slayer01",
        "friend_skl_rogue01", "friend_skl_wizardry01", "friend_skl_lancer01", "friend_skl_musketeer01"}},
      {CIDType::BuffCID, {5, 6, 7, 8, 9, 10}, {}},
      {CIDType::ClassCID, {1, 2, 3, 4, 5, 6, 7, 8}, {"StoryNPC_Veteran", "StoryNPC_Guard", "StoryNPC_Scout"}},
      {CIDType::FellowCID, {}, {"StoryNPC_Veteran", "StoryNPC_Guard", "StoryNPC_Scout"}},
      {CIDType::MissionCID,
       {kv_ConstVars::TRANSFORMERDRAGORNBORN_TRANSFORM_QUALIFICATION_FIRE_DRAGON_BATTLE_MISSION_CID,
        kv_ConstVars::TRANSFORMERDRAGORNBORN_TRANSFORM_QUALIFICATION_CLEAR_MISSION_CID},
       {"Metropolis"}},
      {CIDType::QuestCID, {}, {kv_ConstVars::PROLOGUE_QUEST_01, kv_ConstVars::PROLOGUE_QUEST_02}},
      {CIDType::StorySceneCID, {}, {"StoryScene_T00_M00S"}},
      {CIDType::WorldmapSpotCID, {kv_WorldmapSpotInfoType::EVENTS, kv_WorldmapSpotInfoType::LEGENDS}, {}},
      {CIDType::WorldmapUICID, {kv_WorldmapUIInfoType::ROW}, {}},
      {CIDType::BuildingCID, {2, 3, 4}, {"HTown_Itemupgrade"}},
      {CIDType::BuildingLevelCID, {9, 10, 11, 12}, {"HTown_Fishing_Trade_Lv1"}},
      {CIDType::NPCCID, {1, 2, 3, 5, 6, 8, 9, 10, 11}, {}},
      {CIDType::StoreCID,
       {},
       {"HTown_My", "Mpolis_Weaponstore", "HTown_Generalstore", "MPolis_Accessorystore", "MPolis_Generalstore",
        "MPolis_Furniturestore"}},
      {CIDType::InstanceItemGroupCID, {6, 7, 8}, {}},
      {CIDType::InstanceItemDropCID, {kv_InstanceItemDropTable::ROW}, {}},
      {CIDType::HUDCID, {1, 2, 3, 4, 5, 6, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17}, {}},
      {CIDType::HUDItemCID, {2, 3, 6, 8, 9, 12, 13, 15, 16, 21, 22, 27, 28}, {}},
      {CIDType::NaviNodeCID,
       {1,   2,   3,   4,   5,   6,   7,   8,   9,   10,  11,  12,  13,  15,  16,  17,  20,  21,
        22,  23,  24,  25,  30,  31,  32,  33,  34,  42,  43,  57,  58,  59,  62,  63,  98,  100,
        101, 102, 106, 108, 113, 114, 115, 155, 156, 158, 159, 160, 161, 162, 163, 164, 165, 166,
        168, 169, 170, 171, 172, 173, 174, 177, 178, 179, 180, 182, 183, 184, 185, 186},
       {}},
      {CIDType::CharacterActCID, {3, 7}, {}},
      {CIDType::ActSituationCID,
       {20, 26, 27, 28, 33, 36, 37, 38, 40, 134},
       {"Fatal_voice", "chara_make_end", "HealSkill_Cast", "Friends_skills"}},
  };
  for (const auto& [kind, ids, names] : fixed) {
    // The place is used as an index without a test, so each kind in the list above needs a table
    // in the catalogue.
    const std::string_view table = kv_DataFactory::catalogue()[std::size_t(kv_DataFactory::placeOfKind(kind))].name;
    for (const int id : ids)
      if (!hasRow(kind, id)) findings.lines.push_back(fmt::format("{}: the code needs a row {}", table, id));
    for (const std::string_view name : names)
      if (kv_KeyTable(kind).FindCid(name) <= 0)
        findings.lines.push_back(fmt::format("{}: the code needs a row \"{}\"", table, name));
  }
}

// The lines come out in this order, with the complaints from loading first. A check that is not
// entered here does not run.
constexpr void (*CHECKS[])(Findings&) = {
    checkLoading,  checkWords,  checkReferences, checkSoundFiles,   checkFixedIds, checkSkills,  checkStates,
    checkSpeech,   checkAI,     checkPlayers,    checkFellows,      checkMonsters, checkDragons, checkLevels,
    checkMissions, checkOrder,  checkWorldmap,   checkStories,      checkQuests,   checkTowns,   checkFishing,
    checkItems,    checkStores, checkCrafting,   checkPremiumStore, checkRewards,  checkMenu,    checkGuides,
    checkDucking,  checkHits,   checkWebPages,
};

}  // namespace

// The table has to be a name from the catalogue, as the entry is used without comparing it with
// the end. Numbered tables have no keys, so their rows are shown by number, and so is a row whose
// key is empty.
std::string rowName(std::string_view table, int row) {
  const auto& entries = kv_DataFactory::catalogue();
  const auto entry = std::ranges::find(entries, table, &kv_TableEntry::name);
  const bool hasNames = entry->form.layout != kv_TableLayout::Numbered;
  const std::string_view name = hasNames ? kv_KeyTable(entry->form.kind).FindStr(row) : "";
  return fmt::format("{} {}", table, name.empty() ? std::to_string(row) : name);
}

void Findings::add(std::string_view table, int row, std::string_view what) {
  lines.push_back(fmt::format("{}: {}", rowName(table, row), what));
}

std::vector<std::string> checkTables() {
  Findings findings;
  for (const auto check : CHECKS) check(findings);
  // A member of a local object is not moved by itself on return, so without the move all lines
  // would be copied.
  return std::move(findings.lines);
}

std::vector<std::string> checkTexts() {
  std::vector<std::string> lines;
  for (const kv_Constant& constant : kv_ConstParser::TIDs()) {
    // The constant holds a pointer, so the id is read as it is now, including any change made
    // while loading. A constant of another type would make std::get throw.
    const std::uint32_t id = *std::get<std::uint32_t*>(constant.value);
    const kv_TextL10NInfo* text = kv_TextL10N::INST().GetInfo(id);
    if (!text) lines.push_back(fmt::format("{} ({}) has no text", constant.name, id));
    // The doubled braces print as single ones, so a constant with 2 placeholders needs {0} and {1}
    // in its text. Without a text the loop does not start, and the constant is reported just once.
    for (int i = 0; text && i < constant.placeholders; ++i)
      if (const std::string place = fmt::format("{{{}}}", i); text->m_Text.find(place) == std::string::npos)
        lines.push_back(fmt::format("{} ({}) has no {}: {}", constant.name, id, place, text->m_Text));
  }
  return lines;
}

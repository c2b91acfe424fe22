/*
 * Checks the menu tree, the steps of the guides and the links from sounds to their ducking. Each
 * function walks a whole table and follows the ids in its rows to see that they lead to a fitting
 * row. The menu and guide checks report by table and row, so that the finding carries the row's
 * name or number.
 */
#include <fmt/format.h>

#include <set>

#include "data/data_factory.h"
#include "data/tables/client/guide_tables.h"
#include "data/tables/client/menu_tables.h"
#include "data/tables/client/sound_ducking_table.h"
#include "tables/checks.h"

namespace {

// Climbs from parent to parent and remembers the keys. A key that comes again means a ring, and
// stopping there also keeps the climb from going on forever. A node that merely hangs below a ring
// counts too: 5 under 3, 3 under 4 and 4 under 3 is true for 5. A parent without a row ends the
// climb.
bool isUnderItself(const kv_NaviInfoType& row) {
  std::set<int> passed;
  for (const auto* node = &row; node; node = kv_DataFactory::NaviInfo().Get(node->m_cidNodeParent))
    if (!passed.insert(node->m_cidKey).second) return true;
  return false;
}

}  // namespace

void checkMenu(Findings& findings) {
  for (const auto& row : kv_DataFactory::NaviInfo()) {
    const auto complain = findings.about("NaviInfo", row.m_cidKey);
    if (row.m_eNodeType <= 0) complain("it is no kind of node");
    if (isUnderItself(row)) complain("it hangs under itself");
    const auto* parent = kv_DataFactory::NaviInfo().Get(row.m_cidNodeParent);
    // A button needs a parent that exists and is not a button itself. Other kinds of node may
    // stand without a parent.
    if (row.m_eNodeType == NaviNodeType::Button && (!parent || parent->m_eNodeType == NaviNodeType::Button))
      complain("no container shows this button");
  }
}

void checkGuides(Findings& findings) {
  for (const auto& row : kv_DataFactory::InformationGroup()) {
    const auto* last = kv_DataFactory::Information().Get(row.m_cidCloseQualification);
    // The step that closes a guide must exist and belong to the same group; a step of another
    // guide would not do.
    if (!last || last->m_cidGroup != row.m_cidKey)
      findings.add("InformationGroupInfo", row.m_cidKey, "none of its steps ends it");
  }
  for (const auto& row : kv_DataFactory::Information()) {
    const auto complain = findings.about("InformationInfo", row.m_cidKey);
    const kv_InformationOpenSituationType& open = row.m_OpenSituation;
    const bool isScreen = open.m_eOpen_Type == InformationOpenSituationType::ScreenOn ||
                          open.m_eOpen_Type == InformationOpenSituationType::ScreenOff;
    // The first value is the name of a screen only for these two ways of opening, so it is not
    // looked up for the others.
    if (isScreen && UIFileCID::names().value(open.m_Open_Value1) <= 0)
      complain(fmt::format("\"{}\" is no screen", open.m_Open_Value1));
    if (open.m_eOpen_Type <= 0) complain("nothing opens it");
    if (row.m_CloseSituation.m_eClose_Type <= 0) complain("nothing closes it");
  }
}

void checkDucking(Findings& findings) {
  kv_DataFactory::SoundList().ForEach([&](unsigned id, const kv_SoundListInfoType& sound) {
    // A link of 0 means that the sound has no ducking, so only ids above it are looked up.
    if (sound.linkedSoundID > 0 && !kv_DataFactory::SoundDuckingInfo().Get(sound.linkedSoundID))
      findings.lines.push_back(fmt::format("sound {}: there is no ducking {}", id, sound.linkedSoundID));
  });
}

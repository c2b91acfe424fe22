/*
 * Plays the show after a class change and then sets both classes side by side. StartCut draws the
 * old class, the complete step of the cut-in swaps in the new one, and its end opens the result
 * popup, whose Finished leads back to the class screen. The new class is read from the player's
 * model, which must therefore be up to date before the show starts; the old one is handed on as a
 * number.
 */
#include "game/party/classes/class_change_cut_screens.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/class_tables.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/comparison_fillers.h"
#include "game/fillers/player_lookups.h"
#include "game/fillers/skills/skill_fillers.h"
#include "game/fillers/skills/skill_tile.h"
#include "game/party/classes/class_change_screen.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

namespace {

int presentClass() { return kv_UserDB::UserStatusModel().ClassCID(); }

// A class without a row falls back to text id 0, so callers need no test of their own.
const std::string& className(int classCid) {
  const kv_ClassInfoType* const row = kv_DataFactory::Class().Get(classCid);
  return localText(row ? row->m_Text_Info.m_nName_TID : 0);
}

}  // namespace

// --- The cut-in ---

void ClassChange_Cut_UI::InitializedCall() { SetUseItemDetailView(); }

void ClassChange_Cut_UI::DeActivatingCall() {
  Popup_UI::DeActivatingCall();
  // With 0, a later StartCut draws no old class unless OrgClass has been set again.
  OrgClass = 0;
}

// OrgClass has to be set before this call, because the old class is drawn at once, before the
// cut-in starts.
void ClassChange_Cut_UI::StartCut() {
  constexpr double MS = 2500;
  UpdateClassInfo(OrgClass);
  Set_UIControlVisible("group_progress", true);
  Set_UIControlVisible("img_complete", false);
  m_cut->start({.ms = MS,
                .mark = "img_complete",
                .effects = {V::CLSCHANGEUSER_EFF_CLSCHANGE_READY, V::CLSCHANGEUSER_EFF_CLSCHANGE_FINAL_01,
                            V::CLSCHANGEUSER_EFF_CLSCHANGE_FINAL_02},
                .progress = [this](double progress) { showCutProgress(this, progress); },
                .complete =
                    [this] {
                      Set_UIControlVisible("group_progress", false);
                      Set_UIControlVisible("img_complete", true);
                      // The comparison info now follows the new class. Both name labels keep their
                      // texts, as they depend on OrgClass and the model and not on the argument.
                      UpdateClassInfo(presentClass());
                    },
                .end = [this] { EndCut(); }});
}

// The argument picks the class whose info is shown; 0 leaves the screen untouched. The names of
// the old and new class are written on both calls.
void ClassChange_Cut_UI::UpdateClassInfo(int classCid) {
  if (classCid == 0) return;
  SetClassComparisonInfo(this, kv_DataFactory::Class().Get(classCid));
  Set_UILabelText("label_class_change_before_class_name", className(OrgClass));
  Set_UILabelText("label_class_change_after_class_name", className(presentClass()));
}

void ClassChange_Cut_UI::EndCut() {
  kv_UIMgr::INST->ckey_active<ClassChange_Result_UI>(
      UIFileCID::ClassChange_Result, this, [this](ClassChange_Result_UI& result) { result.UpdateClassInfo(OrgClass); });
}

// --- The result ---

ClassChange_Result_UI::ClassChange_Result_UI() : ResultPopup(V::COMBINERESULT_EFF, "group_result") {
  SetBackKey(BackKeyHelper::BackKeyBreakNone());
}

void ClassChange_Result_UI::InitializedCall() {
  ResultPopup::InitializedCall();
  initialize(m_before, "before");
  initialize(m_after, "after");
}

// For "before" the first page pairs "btn_before_class_info_basic" with
// "group_before_class_info_basic", and the skill list is "before_list_skill_renewal". The prefixes
// and the "_renewal" in UpdateClassInfo have to fit these names.
void ClassChange_Result_UI::initialize(Side& side, const std::string& name) {
  for (const char* page : {"_class_info_basic", "_class_info_skill"})
    side.tabs.add(*this, "btn_" + name + page, "group_" + name + page);
  side.marks = pageThroughSkills(FindCustomId_Safety<kv_ListControl>(name + "_list_skill_renewal"));
}

void ClassChange_Result_UI::ActivedCall() {
  ResultPopup::ActivedCall();
  // Both sides start on the basic page, whatever was open the last time.
  for (Side* side : {&m_before, &m_after}) side->tabs.show(0);
}

void ClassChange_Result_UI::UpdateClassInfo(int formerClass) {
  if (formerClass == 0) return;
  // One pass for each side: "before_" with the former class, "after_" with the one now in the
  // model. The panel's prefix keeps the two sets of controls apart.
  for (const auto& [prefix, classCid] : {std::pair{"before_", formerClass}, {"after_", presentClass()}}) {
    const kv_ClassInfoType* const row = kv_DataFactory::Class().Get(classCid);
    const Panel side{this, prefix};
    SetClassComparisonInfo(side, row);
    SetClassComparisonSkillInfo(side, row);
    SetClassInfo(side, row);
    // The skills are shown for the level that the player has in this side's class, not for one
    // level on both sides.
    qd_UIDataSettingHelper_Tab::SetSkillListAuto({this, prefix, "_renewal"}, classCid,
                                                 playerStandingIn(classCid).m_sClassLevel);
  }
  SetClassChangeComparisonInfo(this, formerClass);
}

void ClassChange_Result_UI::Finished(bool) {
  // EndClassChange selects the new class and redraws the list. If the class screen is no longer
  // open, nothing is left to do.
  if (auto* const classes = kv_OpenScreen<ClassChange_UI>(UIFileCID::ClassChange)) classes->EndClassChange();
}

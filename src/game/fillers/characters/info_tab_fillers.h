#pragma once

#include "game/fillers/skills/skill_panels.h"

class kv_ActorEntity;
class kv_EquipItemStatus;
struct CFellowData;

// The role and stat pages of the tabs that tell about a fellow; skill_fillers.h has the skill page. A fellow may be
// null: then its texts are emptied, and its stats stay as they are.
namespace qd_UIDataSettingHelper_Tab {

void SetTabRoleBase(const Panel& panel, const CFellowData* fellow);
// Its stats, and how they differ from those of another. An actor's weapon tells what it is good against, in place of
// the class.
void SetTabStatBase(const Panel& panel, const CFellowData* fellow, const CFellowData* compared = nullptr,
                    const kv_ActorEntity* actor = nullptr);
// "label_hp_min" and "label_hp_max": of its form after so many breakthroughs, fresh and fully grown.
void SetTabStatImpv(const Panel& panel, const CFellowData* fellow, int curPromotion,
                    const kv_ActorEntity* actor = nullptr);

// --- Their blocks ---

// Levels, icons, model, stars and experience. Unlike SetFellowInfo it has neutral values for no fellow, and hides the
// marks of formation and partner.
void SetStat_Portrait(const Panel& panel, const CFellowData* fellow);
// The three roles as icons and texts, in "skin_rolelabel".
void SetStat_RoleDesc(const Panel& panel, const kv_ClassInfoType* itsClass, bool isRenderBG = true);
// "label_slayer_desc": the kind of enemies that the weapon in hand, or else the class, is good against.
void SetStat_SlayerInfo(const Panel& panel, int classCid, const kv_EquipItemStatus* worn);

}  // namespace qd_UIDataSettingHelper_Tab

/*
 * Builds the popup that shows the present party and asks whether to go with it. Its content is one
 * flat list of values indexed by Form, filled in layers: emptyValues blanks the places, then
 * showFellow and showPlayer overwrite those they have data for. The list then moves into the
 * popup. The player's picture is set directly on the opened window, and again whenever the
 * player's snapshot changes.
 */
#include "game/worldmap/party_confirmation.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "engine/core_engine.h"
#include "game/actors/actor_events.h"
#include "game/actors/players/home_player.h"
#include "game/fillers/player_lookups.h"
#include "game/scenes/icon_defs.h"
#include "game/scenes/panel.h"
#include "player/fellows/fellow_model.h"
#include "player/items/item.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/controls/image_loadable.h"

namespace {

// The places of the content's data forms. Those of the fellows stand in threes, by the slot from 1 on.
enum Form {
  QUESTION,
  PICTURE,
  FELLOW,
  // Each group of three moves the next one on: fellows take 2 to 4, marks 5 to 7, the player's
  // element 8 and level 9. The second fellow's mark is therefore at MARK + 1, which is 6. The
  // order has to match that of the popup's content.
  MARK = FELLOW + 3,
  ELEMENT = MARK + 3,
  LEVEL,
  FELLOW_ELEMENT,
  FELLOW_CLASS_LEVEL = FELLOW_ELEMENT + 3,
  FELLOW_LEVEL = FELLOW_CLASS_LEVEL + 3,
  FORMS = FELLOW_LEVEL + 3
};
// Tied to the steps of 3 in Form; changing one without the other makes the groups overlap.
constexpr int SLOTS = 3;
using Values = std::vector<kv_UIValue>;

int elementOfClass(int classCid) {
  const kv_ClassInfoType* const row = kv_DataFactory::Class().Get(classCid);
  // -1 is also the blank that emptyValues uses, so an unknown class shows no element.
  return row ? int(row->m_Class_Battle.m_eClass_Elemental_Type) : -1;
}

Values emptyValues(const std::string& question) {
  // PICTURE is left at its default by each step that fills the list.
  Values values(FORMS);
  values[QUESTION] = question;
  for (int slot = 0; slot < SLOTS; ++slot) {
    values[std::size_t(FELLOW + slot)] = values[std::size_t(MARK + slot)] = -1;
    values[std::size_t(FELLOW_ELEMENT + slot)] = -1;
    values[std::size_t(FELLOW_CLASS_LEVEL + slot)] = values[std::size_t(FELLOW_LEVEL + slot)] = "";
  }
  values[ELEMENT] = -1, values[LEVEL] = "";
  return values;
}

void showFellow(Values& values, std::size_t slot, const CFellowData& fellow) {
  // Set before the lookup, so a fellow missing from the table still passes on its id while its
  // other places stay blank.
  values[FELLOW + slot] = int(fellow.m_FellowCID);
  const kv_FellowNPCInfoType* const row = kv_DataFactory::Fellow().Get(fellow.m_FellowCID);
  if (!row) return;
  values[FELLOW_ELEMENT + slot] = elementOfClass(fellow.m_ClassCID);
  const int mark = teachingIcon(row->m_eFellowSpecificType);
  values[MARK + slot] = mark;
  // A fellow with a teaching mark shows that instead of its levels. Its element is already set and
  // stays.
  if (mark >= 0) return;
  // The first class level counts as not raised: level 1 gives 0 and no text, level 4 gives the
  // text for 3.
  if (const int raised = fellow.m_sClassLevel - 1; raised > 0)
    values[FELLOW_CLASS_LEVEL + slot] = qd_UIDataSettingHelper::GetReinforceValue(raised);
  values[FELLOW_LEVEL + slot] = qd_UIDataSettingHelper::levelText(fellow.m_sLevel);
}

void showPlayer(Values& values) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  values[LEVEL] = qd_UIDataSettingHelper::levelText(player.Level());
  const kv_EquipItemBase* const weapon = qd_UIDataSettingHelper::GetPlayerWeapon();
  const auto* const effects = weapon ? weapon->itemEqupmentEffect() : nullptr;
  // The weapon's element goes before that of the class, which steps in when there is no weapon or
  // it has no effects.
  values[ELEMENT] = effects ? int(effects->m_eElemental_Type) : elementOfClass(player.ClassCID());
}

Home_Player* playerAtHome() {
  const kv_IRunningScene* const place = kv_RunningScene();
  // Null without a running scene, and also where the scene's player is of another kind. The popup
  // then opens without the player's level, element and picture.
  return place ? dynamic_cast<Home_Player*>(place->Player()) : nullptr;
}

void showFace(kv_ImageLoadable& picture) {
  if (const Home_Player* const player = playerAtHome()) picture.setExternal_texture(player->ConvSnapshot());
}

}  // namespace

kv_PopupManager::Window PartyConfirmation::open(const std::string& question, const Answers& answers) {
  Values values = emptyValues(question);
  kv_FellowModel& fellows = kv_UserDB::FellowModel();
  // Without a formation the three slots stay blank, and the question is asked all the same.
  if (const auto* const formation = fellows.CurrentFormationInfo())
    for (const CFormationData& place : *formation) {
      const CFellowData* const fellow = fellows.GetFellowData(place.m_FellowUID);
      // Formation slots count from 1 and the list from 0, so slot 3 goes to index 2. A fellow in
      // any other slot is left out.
      if (fellow && place.m_sSlot >= 1 && place.m_sSlot <= SLOTS)
        showFellow(values, std::size_t(place.m_sSlot - 1), *fellow);
    }
  Home_Player* const player = playerAtHome();
  if (player) showPlayer(values);

  const auto window =
      kv_PopupManager::INST->Popup(kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::WORLDMAP_CONFIRM_BEFORE_MISSION,
                                   {.data = std::move(values),
                                    .handlers = {answers.changeParty, answers.cancel, answers.go},
                                    .refusal = answers.cancel});
  // A form holds no texture. After a reconnection the player is dressed anew, and has another.
  if (auto* picture = player && window ? window->content().FindCustomId<kv_ImageLoadable>("img_player") : nullptr) {
    // Shown once right away, since the event reports only later snapshots. The listener calls the
    // same function, which looks the player up anew.
    showFace(*picture);
    player->addEventListener<showFace>(kv_EventType_NetEntity::UPDATE_SNAPSHOT, picture);
  }
  return window;
}

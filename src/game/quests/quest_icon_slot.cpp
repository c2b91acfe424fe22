/*
 * Shows one quest in an icon: its background, the picture of its kind or its NPC, and an effect
 * for its state. CheckQuestType_SetChildIcon() puts a quest in, calling show() for visibility and
 * playStateEffect() for the effect; show() with NO_QUEST empties the slot. The layer comes from
 * outside and must hold the named controls that the constructor binds.
 */
#include "game/quests/quest_icon_slot.h"

#include <fmt/format.h>

#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "data/tables/client/sound_list.h"
#include "data/tables/world/quest_tables.h"
#include "effect/effect_mgr.h"
#include "game/quests/quest_icon_helper.h"
#include "player/progress/quest.h"
#include "sound/effect_players.h"
#include "ui/controls/icon.h"

namespace {

constexpr int NEW_QUEST_SOUND = 72;
constexpr std::string_view BACKGROUND = "slice_{}_bg", KIND = "icon_{}_quest_bgtype", NPC = "icon_{}_quest_type";

int effectOf(int state) {
  // Whatever is neither under way nor accomplished gets the effect of a new quest. An empty slot
  // must not ask here, so show() passes 0 instead.
  if (state == QuestIconInfo::DOING) return kv_ConstVars::QUESTICON_EFF_STATE_DOING;
  if (state == QuestIconInfo::ACCOMPLISHED) return kv_ConstVars::QUESTICON_EFF_STATE_COMPLETE;
  return kv_ConstVars::QUESTICON_EFF_STATE_NEW;
}

int kindIcon(int questType) {
  if (questType == QuestType::Daily) return kv_ConstVars::QUESTICON_ICON_QUESTTYPE_DAILY;
  if (questType == QuestType::Event) return kv_ConstVars::QUESTICON_ICON_QUESTTYPE_EVENT;
  return kv_ConstVars::QUESTICON_ICON_QUESTTYPE_STORY;
}

}  // namespace

QuestIconInfo::QuestIconInfo(kv_Ref<kv_CoreLayerUI> layer) : m_QuestIconSkinLayer(std::move(layer)) {
  m_QuestIconSkinLayer->bind("btn_quest", m_button);
  m_QuestIconSkinLayer->bind("bg_nonactive_quest", m_emptyPicture);
  m_QuestIconSkinLayer->Set_UIControlVisible("image_queststatefont", false);
  Init();
  // All three effects are registered beforehand, so that a change of state can play any of them by
  // its key.
  for (const int state : {NEW, DOING, ACCOMPLISHED}) kv_EffectMgr::INST->RegistFromKey(effectOf(state));
}

// The button's picture is there once for each of its render states.
template <class Use>
void QuestIconInfo::inEachState(std::string_view icon, Use use) {
  // The pattern "slice_{}_bg" becomes slice_normal_bg, slice_over_bg and so on. It is known only
  // at run time, so fmt cannot check it when compiling, and each pattern must have exactly one gap
  // for the state.
  for (const std::string_view state : {"normal", "over", "hit", "disable"}) use(fmt::format(fmt::runtime(icon), state));
}

void QuestIconInfo::show(int state) {
  const bool isEmpty = state == NO_QUEST;
  if (isEmpty) m_nQuestCid = 0;
  m_button->setVisible(!isEmpty);
  m_emptyPicture->setVisible(isEmpty);
  layer().inputchildren = !isEmpty;
  inEachState(BACKGROUND, [&](const std::string& id) { layer().Set_UIControlVisible(id, !isEmpty); });
  playStateEffect(isEmpty ? 0 : effectOf(state));
}

// At the foot of the icon, over it.
void QuestIconInfo::playStateEffect(int key) {
  // The running effect is stopped and its id forgotten first, so two never overlap and key 0
  // simply leaves none.
  kv_EffectMgr::INST->Stop(std::exchange(m_UIDFontEffect, 0));
  if (key == 0) return;
  // For a layer 80 wide and 100 high this is the point (40, 100), the middle of its lower edge.
  const kv_Matrix3D foot = kv_Matrix3D::translation(layer().width() / 2.0, layer().height());
  m_UIDFontEffect = kv_EffectMgr::INST->PlayFromKey(&layer(), key, DepthType::front, {.matrix = &foot, .repeat = true});
}

void QuestIconInfo::CheckQuestType_SetChildIcon(const kv_Quest& quest, int state) {
  // The sound marks only the change to a new quest, so refreshing an icon that is already new
  // stays silent. The test must come before m_nQuestState is overwritten below.
  if (state == NEW && m_nQuestState != NEW)
    kv_PlayerSe::PlayByCategorizedCid(kv_SoundFileCategoryType::Common, NEW_QUEST_SOUND);
  show(state);
  m_nQuestState = state;
  m_nQuestCid = quest.QuestCID();

  const kv_QuestInfoType& row = *quest.QuestInfo();
  // A quest of the town shows the head of its NPC. Any other hides that picture and shows its kind
  // instead, with the story icon for all but daily and event quests.
  if (row.m_eType == QuestType::Hometown) {
    const std::string_view category = kv_IconCategoryName(IconType::QUEST_NPC);
    const int head = qd_questIconHelper::GetQuestIconIndex(row.m_cidConnect_NPC);
    inEachState(NPC, [&](const std::string& id) { layer().Set_UIIcon_Category_Index(id, category, head); });
  } else {
    inEachState(NPC, [&](const std::string& id) { layer().Set_UIControlVisible(id, false); });
    inEachState(KIND, [&](const std::string& id) { layer().Set_UIIcon_Index(id, kindIcon(row.m_eType)); });
  }
}

#include "game/menu/npc_screen.h"

#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/world/building_tables.h"
#include "engine/core_engine.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/bubbles/speech_bubble_mgr.h"
#include "game/menu/back_home.h"
#include "game/scenes/panel.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/text/text_label.h"
#include "world/entities/entity_factory.h"
#include "world/entities/fsm_entity.h"

using qd_UIDataSettingHelper::localText;

namespace {

kv_FsmEntity* findNpc(int npcCid) {
  kv_EntityFactory* const registry = kv_EntityFactory::Running();
  if (!registry || npcCid == 0) return nullptr;  // the workers of the home town are nobody in particular
  const auto found = registry->Find_All(
      [=](kv_CoreEntity& entity) { return entity.EType() == EntityType::NPC && entity.CID() == npcCid; });
  return found.empty() ? nullptr : dynamic_cast<kv_FsmEntity*>(found.front().get());
}

}  // namespace

kv_Weak<kv_FsmEntity>& NPC_UI::ms_NPCEntity = kv_ClientState<kv_Weak<kv_FsmEntity>>();

NPC_UI::NPC_UI() { SetBackKey(kv_BackKey_BackHome::INST()); }

void NPC_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetFullScreen(true);
  isPatternBG = true;
  SetUseItemDetailView();
  bind("icon_title", m_IconTitle);
  bind("label_title", m_LabelTitle);
  bind("group_cartoonbox", m_GroupCartoonBox);
  bind("label_cartoonbox", m_LabelCartoonBox);
  bind("img_npc_portrait", m_ImgNPCPortrait);
  bind("label_npc_name", m_LabelNPCName);
}

void NPC_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  UpdateTitle();
  UpdateNPCInfo();
}

// --- The visit ---

kv_FsmEntity* NPC_UI::NPCEntity() { return ms_NPCEntity.lock().get(); }

void NPC_UI::SetInfo(const kv_BuildingLevelInfoType* level) {
  setBuildingLevelInfo(level);
  setBuildingInfo(level ? kv_DataFactory::BuildingInfoData().Get(level->m_cidBuildingCID) : nullptr);
  setNPCInfo(level ? kv_DataFactory::NPC().Get(level->m_cidNPC_CID) : nullptr);
  setNPCEntity(level ? findNpc(level->m_cidNPC_CID) : nullptr);
}

void NPC_UI::setBuildingInfo(const kv_BuildingInfoType* value) {
  ms_BuildingInfo = value;
  UpdateTitle();
}

void NPC_UI::setNPCInfo(const kv_NPCInfoType* value) {
  ms_NPCInfo = value;
  UpdateNPCInfo();
}

void NPC_UI::setNPCEntity(kv_FsmEntity* value) { ms_NPCEntity = value; }

// --- What shows of it. Without a row it stays as it was. A screen that has no controls yet shows it once it opens. ---

void NPC_UI::UpdateTitle() {
  if (!ms_BuildingInfo || !m_IconTitle) return;
  m_IconTitle->SetCategory(ms_BuildingInfo->m_eIconType);
  m_IconTitle->index = ms_BuildingInfo->m_nIconIndex;
  m_LabelTitle->setText(localText(ms_BuildingInfo->m_nNameTID));
}

void NPC_UI::UpdateNPCInfo() {
  if (!ms_NPCInfo || !m_ImgNPCPortrait) return;
  m_ImgNPCPortrait->setImage(ms_NPCInfo->m_NPC_Portrait_Img);
  m_LabelNPCName->setText(localText(ms_NPCInfo->m_Text_Info.m_nName_TID));
}

void NPC_UI::UpdateCartoonBox(int actSituationCID) {
  if (!ms_NPCInfo || !m_GroupCartoonBox) return;
  // The bubble is a screen of its own, so it needs the place in the view: a wider one moves the page.
  const kv_Point corner = m_GroupCartoonBox->localpos();
  qd_SpeechBubbleHelper::PlayStoreNpcMessage_SpeechBubbleUI(ms_NPCInfo->m_cidActCID, actSituationCID,
                                                            m_GroupCartoonBox->LocalToGlobal(corner).value_or(corner));
}

void NPC_UI::endTalk(bool saysFarewell) {
  qd_SpeechBubbleHelper::silenceTown(false);
  qd_SpeechBubbleHelper::StopStoreSpeechBubbleUI();
  kv_IRunningScene* const scene = kv_RunningScene();
  kv_FsmEntity* const npc = NPCEntity();
  auto* const bubbles = kv_SpeechBubbleMgr::find();
  if (!saysFarewell || !scene || !npc || !bubbles) return;
  // The line comes a little later. Until then the NPC must not welcome the player, who stands near.
  bubbles->SetEntityDrawImpossibleSpeechBubble(*npc, true);
  qd_SpeechBubbleHelper::DispatchEventSpeechBubbleDrawSituation(*scene, npc, DEAL);
}

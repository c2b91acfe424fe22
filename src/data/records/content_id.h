#pragma once

#include "data/enums/enumeration.h"

// Content ids: numbers that stand for the rows of one table, which files write by the name of the row. SkillCID is the
// type of a skill's id. It converts from and to int; 0 is "None", -1 a name that the table lacks.

KV_ENUM(CIDType, InitializeCID, PCCID, FellowCID, MonsterCID, ClassCID, SkillCID, ItemCID, ItemAppearanceCID,
        SkillEffectCID, SkillEffectGroupCID, StateEffectCID, StateEffectGroupCID, BuildingCID, BuildingLevelCID,
        PropCID, NPCCID, QuestCID, MissionCID, WorldmapSpotCID, WorldmapUICID, MonsterSpawnCID, PortalCID, ZoneCID,
        StorySceneCID, NpcInterractionCID, CraftCID, CraftOpenCID, InstanceItemCID, InstanceItemGroupCID,
        InstanceItemDropCID, MissionRewardCID, NormalRewardCID, VPhysicsCID, StoreCID, StoreGoodsCID,
        ActConditionFuncCID, AIEventGroupCID, EventTriggerExCID, EventFuncExCID, BuffCID, CashItemCID, GachaCID,
        CouponCID, InformationCID, InformationGroupCID, AchievementCID, DragonFormCID, NaviNodeCID, HUDItemCID, HUDCID,
        SummonDragonCID, FriendCodeRewardInfoCID, TotemInfoCID, SummonDragonRateCID, ActSituationCID, CharacterActCID,
        CharSituationActCID, FishingPlaceCID, FishSpawnCID, FishCID, FishingLureCID, ClassRoleCID, SoundCID,
        AttackComboDamageRateCID);

// The names of one kind with their ids, built from the kind's own table. Empty until the tables are loaded, and for
// good if that file is missing; else "None" is always 0.
class kv_KeyParser : public kv_Names {
 public:
  int FindCid(std::string_view name) const { return value(name); }
  std::string_view FindStr(int cid) const { return name(cid); }
  void ForEachCIDs(auto&& use) const {
    forEach([&](std::string_view name, int cid) {
      if (name != "None") use(cid);
    });
  }
};

// For NIL and everything else that is no kind: a table without names.
const kv_KeyParser& kv_KeyTable(int kind);
void kv_SetKeyTable(int kind, kv_KeyParser names);  // while tables load, and in tests

template <int Kind>
struct kv_Cid {
  static constexpr int KIND = Kind;
  int id;
  constexpr kv_Cid(int value = 0) : id(value) {}
  constexpr operator int() const { return id; }
  static const kv_Names& names() { return kv_KeyTable(Kind); }
};

using PCCID = kv_Cid<CIDType::PCCID>;
using FellowCID = kv_Cid<CIDType::FellowCID>;
using MonsterCID = kv_Cid<CIDType::MonsterCID>;
using ClassCID = kv_Cid<CIDType::ClassCID>;
using SkillCID = kv_Cid<CIDType::SkillCID>;
using ItemCID = kv_Cid<CIDType::ItemCID>;
using ItemAppearanceCID = kv_Cid<CIDType::ItemAppearanceCID>;
using SkillEffectCID = kv_Cid<CIDType::SkillEffectCID>;
using SkillEffectGroupCID = kv_Cid<CIDType::SkillEffectGroupCID>;
using StateEffectCID = kv_Cid<CIDType::StateEffectCID>;
using StateEffectGroupCID = kv_Cid<CIDType::StateEffectGroupCID>;
using BuildingCID = kv_Cid<CIDType::BuildingCID>;
using BuildingLevelCID = kv_Cid<CIDType::BuildingLevelCID>;
using PropCID = kv_Cid<CIDType::PropCID>;
using NPCCID = kv_Cid<CIDType::NPCCID>;
using QuestCID = kv_Cid<CIDType::QuestCID>;
using MissionCID = kv_Cid<CIDType::MissionCID>;
using WorldmapSpotCID = kv_Cid<CIDType::WorldmapSpotCID>;
using WorldmapUICID = kv_Cid<CIDType::WorldmapUICID>;
using MonsterSpawnCID = kv_Cid<CIDType::MonsterSpawnCID>;
using PortalCID = kv_Cid<CIDType::PortalCID>;
using ZoneCID = kv_Cid<CIDType::ZoneCID>;
using StorySceneCID = kv_Cid<CIDType::StorySceneCID>;
using NpcInterractionCID = kv_Cid<CIDType::NpcInterractionCID>;
using CraftCID = kv_Cid<CIDType::CraftCID>;
using CraftOpenCID = kv_Cid<CIDType::CraftOpenCID>;
using InstanceItemCID = kv_Cid<CIDType::InstanceItemCID>;
using InstanceItemGroupCID = kv_Cid<CIDType::InstanceItemGroupCID>;
using InstanceItemDropCID = kv_Cid<CIDType::InstanceItemDropCID>;
using MissionRewardCID = kv_Cid<CIDType::MissionRewardCID>;
using NormalRewardCID = kv_Cid<CIDType::NormalRewardCID>;
using VPhysicsCID = kv_Cid<CIDType::VPhysicsCID>;
using StoreCID = kv_Cid<CIDType::StoreCID>;
using StoreGoodsCID = kv_Cid<CIDType::StoreGoodsCID>;
using ActConditionFuncCID = kv_Cid<CIDType::ActConditionFuncCID>;
using AIEventGroupCID = kv_Cid<CIDType::AIEventGroupCID>;
using EventTriggerExCID = kv_Cid<CIDType::EventTriggerExCID>;
using EventFuncExCID = kv_Cid<CIDType::EventFuncExCID>;
using BuffCID = kv_Cid<CIDType::BuffCID>;
using CashItemCID = kv_Cid<CIDType::CashItemCID>;
using GachaCID = kv_Cid<CIDType::GachaCID>;
using CouponCID = kv_Cid<CIDType::CouponCID>;
using InformationCID = kv_Cid<CIDType::InformationCID>;
using InformationGroupCID = kv_Cid<CIDType::InformationGroupCID>;
using AchievementCID = kv_Cid<CIDType::AchievementCID>;
using DragonFormCID = kv_Cid<CIDType::DragonFormCID>;
using NaviNodeCID = kv_Cid<CIDType::NaviNodeCID>;
using HUDItemCID = kv_Cid<CIDType::HUDItemCID>;
using SummonDragonCID = kv_Cid<CIDType::SummonDragonCID>;
using FriendCodeRewardInfoCID = kv_Cid<CIDType::FriendCodeRewardInfoCID>;
using TotemInfoCID = kv_Cid<CIDType::TotemInfoCID>;
using ActSituationCID = kv_Cid<CIDType::ActSituationCID>;
using CharacterActCID = kv_Cid<CIDType::CharacterActCID>;
using CharSituationActCID = kv_Cid<CIDType::CharSituationActCID>;
using FishingPlaceCID = kv_Cid<CIDType::FishingPlaceCID>;
using FishSpawnCID = kv_Cid<CIDType::FishSpawnCID>;
using FishCID = kv_Cid<CIDType::FishCID>;
using FishingLureCID = kv_Cid<CIDType::FishingLureCID>;
using ClassRoleCID = kv_Cid<CIDType::ClassRoleCID>;

// The HUD's layouts are switched by the code, so it gives them their ids, whatever the index column says.
KV_ENUM(HUDCID, None, HomeTown_Stage, Metropolis_Stage, HomeTown_Content, Metropolis_Content, HomeTown_Popup,
        Metropolis_Popup, Story, HomeTown_Popup_Back, Metropolis_Popup_Back, World_Stage, World_Content, World_Popup,
        World_Popup_Back, MissionPlay_Stage, MissionResult, Fishing_Basic, Fishing_Simple);

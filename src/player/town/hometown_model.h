#pragma once

#include <vector>

#include "player/model_base.h"
#include "protocol/records/hometown_records.h"

struct CPacket_HOMETOWN_INFO_RES;

// All deferred. A removal is announced also when nothing was there.
struct kv_EventType_Hometown {
  static inline const kv_EventType<> BEGIN_HOMETOWN{"hometownbegin"}, END_HOMETOWN{"endhometown"};  // by the scene
  static inline const kv_EventType<> INIT_HOMETOWN{"inithometown"};
  static inline const kv_EventType<> ADD_NPC{"addnpc"}, REMOVE_NPC{"removenpc"};
  static inline const kv_EventType<> ADD_BUILDING{"addbuilding"}, REMOVE_BUILDING{"removebuilding"};
  static inline const kv_EventType<> ADD_ADORN{"addadorn"}, REMOVE_ADORN{"removeadorn"}, MOVE_ADORN{"moveadorn"};
  static inline const kv_EventType<> BEGIN_HOMETOWN_LOGINBONUS_WEBVIEW{"hometownloginbonuswebview"};
};

// The player's home town: its level, and the buildings, decorations and NPCs in it. Nothing is checked for doubles,
// and of several matches the first counts. A pointer that it gives holds until it next changes: screens keep uids.
class kv_HometownModel final : public kv_DataModelBase {
 public:
  using kv_DataModelBase::kv_DataModelBase;
  void dispose() override;
  void ClearAll() override;  // zone, level and experience stay

  static bool standsHere(const CHometownBuildingData& building);  // it has a row, and is none of the metropolis
  // Adds to what is held, but only buildings that stand here.
  void InitHometown(const CPacket_HOMETOWN_INFO_RES& answer);

  // 0 before the first answer.
  int MainZoneCID() const { return m_main.m_MainZoneCID; }
  int Level() const { return m_main.m_sLevel; }
  int Exp() const { return m_main.m_nExp; }
  // Raises the status model's HOMETOWN_EXP and HOMETOWN_LEVEL at once. The first experience announces level 1.
  void UpdateHometownExp(int level, int exp);

  void AddBuildingData(const CHometownBuildingData& building);
  void RemoveBuildingDataUID(std::uint32_t uid);
  void UpdateBuildingData(CHometownBuildingData building);  // it moves to the end of the list
  std::uint32_t nextBuildingUid() const { return kv_NextBuildingUid(m_buildings, m_adornments); }
  std::uint32_t BuildingDataCnt() const { return std::uint32_t(m_buildings.size()); }
  void GetBuildingDataRefList(std::vector<const CHometownBuildingData*>& list) const;
  const CHometownBuildingData* GetBuildingData(int buildingLevel) const;
  const CHometownBuildingData* GetBuildingDataByUID(std::uint32_t uid) const;
  const CHometownBuildingData* GetBuildingDataByBuildCid(int building) const;
  // One for each building of that BuildingFunctionType, in the order of the table.
  std::vector<const CHometownBuildingData*> GetBuildingDataListByBuildingFunc(int function) const;

  void AddAdornData(const CHometownAdornmentData& adornment);
  void RemoveAdornDataUID(std::uint32_t uid);
  void MoveAdornDataUID(std::uint32_t uid, kv_Point position);
  std::uint32_t AdornDataCnt() const { return std::uint32_t(m_adornments.size()); }
  void GetAdormentDataRefList(std::vector<const CHometownAdornmentData*>& list) const;
  const CHometownAdornmentData* GetAdornmentData(int prop) const;
  const CHometownAdornmentData* GetAdornmentDataByUID(std::uint32_t uid) const;

  void AddNpcData(const CHometownNPCData& npc);
  void RemoveNpcData(int npc);
  void GetNpcDataRefList(std::vector<const CHometownNPCData*>& list) const;
  const CHometownNPCData* GetNpcData(int npc) const;
  const CHometownNPCData* GetNpcDataByUID(std::uint32_t uid) const;

 private:
  CHometownMainData m_main;
  std::vector<CHometownBuildingData> m_buildings;
  std::vector<CHometownAdornmentData> m_adornments;
  std::vector<CHometownNPCData> m_npcs;
};

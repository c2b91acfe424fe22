#pragma once

#include <map>
#include <optional>
#include <vector>

#include "player/model_base.h"
#include "protocol/records/fellow_records.h"
#include "protocol/records/player_records.h"

struct CPacket_ADD_FELLOW_FORMATION_RES;
struct CPacket_FELLOW_BASE_LEVEL_UP_RES;
struct CPacket_FELLOW_CLASS_LEVEL_UP_RES;
struct CPacket_FELLOW_CLASS_UPGRADE_RES;
struct CPacket_FELLOW_INFO_RES;
struct CPacket_REMOVE_FELLOW_FORMATION_RES;
struct CPacket_REPLACE_FELLOW_FORMATION_RES;

// Delivered at once, when the change is complete.
struct kv_EventType_Fellow {
  static inline const kv_EventType<> INIT_FELLOW_DATAMODEL{"initfellowmodel"};
  static inline const kv_EventType<CFormationData> ADD_FORMATION{"addformation"};
  // Without a record when the fellow was not there.
  static inline const kv_EventType<std::optional<CFormationData>> REMOVE_FORMATION{"removeformation"};
  static inline const kv_EventType<> REPLACE_FORMATION{"replaceformation"};
  static inline const kv_EventType<> ADD_FELLOWDATA{"addfellowdata"};  // raised by the hook that brings one

  // Others raise these two, and the model takes the partner from them once its list has begun to arrive.
  static inline const kv_EventType<std::optional<CPartnerData>> INIT_MULTI_SWITCH_FELLOW{"initMultiSwitchFellow"},
      SET_MULTI_SWITCH_FELLOW{"setMultiSwitchFellow"};
};

// The player's fellows, their formations, the partner of multiplayer missions, and which entity plays which fellow. It
// keeps what the server says and knows no rule of the game; it takes every answer for a success. A pointer that it
// gives holds until it next changes: screens keep uids.
class kv_FellowModel final : public kv_DataModelBase {
 public:
  using Formation = std::vector<CFormationData>;  // in the order of arrival, not of the slots
  static constexpr int CURRENT_FORMATION = 1;

  using kv_DataModelBase::kv_DataModelBase;
  void dispose() override;
  void ClearAll() override;  // the partner stays
  void clearStorage();       // fellows and formations, before their list comes again

  void InitAllStorage(const CPacket_FELLOW_INFO_RES& part);
  void AddFellowData(const CFellowData& fellow);
  void DeleteFellowData(const CFellowData& fellow);  // only its uid counts; its formations keep it

  // The consumed fellows go, also when the one that grew is not held, but their formations keep them.
  void ReinforceFellow(const CPacket_FELLOW_CLASS_LEVEL_UP_RES& answer);  // counts up: once an answer
  void CombineFellow(const CPacket_FELLOW_BASE_LEVEL_UP_RES& answer);
  void setLevel(const CFellowRewardData& reached);  // after a mission
  // After the screen has heard of the answer: its show begins with the old form.
  void ClassUpgradeFellow(const CPacket_FELLOW_CLASS_UPGRADE_RES& answer);

  void AddFormationInfo(const CPacket_ADD_FELLOW_FORMATION_RES& answer);
  void RemoveFormationInfo(const CPacket_REMOVE_FELLOW_FORMATION_RES& answer);
  void RemoveFormationFellow(int formation, std::uint32_t uid);
  void removeFromFormations(std::uint32_t uid);
  void ReplaceFormationInfo(const CPacket_REPLACE_FELLOW_FORMATION_RES& answer);  // both keep their slots

  void AddPlayingFellow(std::uint32_t fellowUID, std::uint32_t entityUID) { m_playing[fellowUID] = entityUID; }

  // The prologue writes into these. The count does not follow such changes.
  std::map<std::uint32_t, CFellowData>& FellowInfos() { return m_fellows; }
  std::map<int, Formation>& FormationInfos() { return m_formations; }
  std::map<std::uint32_t, std::uint32_t>& PlayingUIDByFellowID() { return m_playing; }
  CFellowData* GetFellowData(std::uint32_t uid);
  int GetFellowNum() const { return m_count; }

  const Formation* CurrentFormationInfo() const;
  const CFormationData* GetCurrentFormationFellow(std::uint32_t uid) const;

  const CPartnerData* GetPartnerData() const { return m_partner ? &*m_partner : nullptr; }
  bool HasPartnerData() const { return m_partner && m_partner->m_PartnerData.m_FellowUID != 0; }

 private:
  bool isPartner(std::uint32_t uid) const { return m_partner && m_partner->m_PartnerData.m_FellowUID == uid; }
  void setPartner(const std::optional<CPartnerData>& partner) {
    changed();
    m_partner = partner;
  }
  void refreshPartner(const CFellowData& fellow);
  void removeConsumed(const std::vector<CFellowUIDData>& consumed);
  void onEndMission() { m_playing.clear(); }

  std::map<std::uint32_t, CFellowData> m_fellows;
  int m_count = 0;
  std::map<int, Formation> m_formations;
  std::map<std::uint32_t, std::uint32_t> m_playing;
  std::optional<CPartnerData> m_partner;
};

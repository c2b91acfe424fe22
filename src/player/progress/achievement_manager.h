#pragma once

#include <map>
#include <vector>

#include "player/model_base.h"
#include "protocol/records/quest_records.h"

struct CPacket_ACHIEVEMENT_DELETE_NOTIFY;
struct CPacket_ACHIEVEMENT_INFO_RES;
struct kv_AchievementInfoType;

// All deferred, with the achievement's id.
struct kv_EventType_Achievement {
  static inline const kv_EventType<int> OPEN{"open_achievement"}, COMPLETE{"complete_achievement"};
  static inline const kv_EventType<int, int> UPDATE{"update_achievement"};  // and its count
};

// The player's achievements: in progress, ready to be claimed, and complete. Ids run from 1 to the number of the
// table's rows, and every operation ignores others. A pointer that it gives holds until it next changes.
class kv_AchievementManager final : public kv_ReadyModel {
 public:
  using Rows = std::vector<const kv_AchievementInfoType*>;

  using kv_ReadyModel::kv_ReadyModel;
  void dispose() override;
  void ClearAll() override;

  void InitAchievementDataList(const CPacket_ACHIEVEMENT_INFO_RES& answer);  // adds to what is held; marks nothing
  void AddToProgressing(const CAchievementData& opened);
  void UpdateProgressing(int id, int count);
  void AddToComplete(CAchievementData completed);
  bool RemoveFromProgressingList(int id);  // false when it was not there
  bool RemoveFromCompleteList(int id) { return m_complete.erase(id) > 0; }
  void recvDelete(const CPacket_ACHIEVEMENT_DELETE_NOTIFY& notice);

  const CAchievementData* GetProgressing(int id) const;
  const CAchievementData* GetComplete(int id) const;
  bool IsCompleteAchievement(int id) const { return m_complete.contains(id); }
  bool IsReadyToComplete(int id) const;
  int GetAchievementType(int id) const;        // AchievementServiceType
  std::string GetAchievementID(int id) const;  // its name at that service
  bool isOfOutsideService(int id) const;       // no screen shows it

  // What the HUD's icon counts: each of the game's own achievements in at most one of the three.
  int GetReadyToCompleteCnt() const { return int(m_ready.size()); }
  int GetNewCnt() const;
  int GetEmergencyCnt() const;

  // The marks are kept on the device.
  bool IsNew(int id) const;
  void MarkAsNew(int id);
  static void UnmarkNew(int id);  // also when the player's data has gone

  const std::map<int, CAchievementData>& progressingList() const { return m_progressing; }
  const std::map<int, CAchievementData>& completeList() const { return m_complete; }
  const std::vector<int>& sortIndexList() const { return m_order; }  // those in progress, the last opened first
  const std::vector<int>& readyToCompleteList() const { return m_ready; }
  // Those of the two outside services. Who reports one takes it out, until the next rebuild.
  Rows& readyToCompleteListPyx() { return m_readyPyx; }
  Rows& readyToCompleteListGoogle() { return m_readyGoogle; }

 private:
  enum class Urgency { Uncounted, Usual, Emergency };
  Urgency urgency(int id) const;
  void putInProgress(const CAchievementData& record);
  void rebuildReadyLists();

  std::map<int, CAchievementData> m_progressing, m_complete;
  std::vector<int> m_order, m_ready;
  Rows m_readyPyx, m_readyGoogle;
};

#pragma once

#include <map>
#include <string>
#include <vector>

#include "player/model_base.h"

struct CPacket_INFORMATION_INFO_RES;

struct kv_EInformationGroupState {
  enum : int { E_NONE, E_OPEN, E_COMPLETE };
};
struct kv_EInformationState {
  enum : int { E_NONE, E_OPEN, E_COMPLETE };  // within one run of its group
};

struct kv_EventType_Information {
  // The model's own, deferred. They carry the id of the group or of the step.
  static inline const kv_EventType<> INIT_INFORMATION_GROUP{"initinformation"};
  static inline const kv_EventType<int> OPEN_GROUP{"opengroup"}, COMPLETE_GRUOP{"completegroup"};
  static inline const kv_EventType<int> OPEN_INFORMATION{"openinformation"},
      COMPLETE_INFORMATION{"completeInformation"};

  // What opens and closes steps. The guides and the game raise them.
  static inline const kv_EventType<int> FOUND_VALID_INFORMATION{"foundvalidinfo"};  // a step that waits to be shown
  static inline const kv_EventType<> TOUCH_ANYWHERE{"touchanywhere"}, TOUCH_SPOT_OBJECT{"touchspotlightobject"};
  static inline const kv_EventType<> MOVIE_END{"movieend"}, VERIFIED_NOTCHECK{"verifiednotcheck"},
      COMBO_COUNT{"combocount"};
  static inline const kv_EventType<std::uint32_t> ENTITY_ENTER{"entityenter"};  // its uid
  static inline const kv_EventType<int> NPC_INTERACTION{"npcinteraction"};      // at once, with the one that has ended
  static inline const kv_EventType<std::string> TRIGGER{"trigger"};             // its name
};

// The state of every guide (a group) and of its steps (the informations). The server knows which guides are complete;
// all else is recorded by those who run them. Before the first answer nothing has a state.
class kv_InformationModel final : public kv_DataModelBase {
 public:
  using kv_DataModelBase::kv_DataModelBase;
  void dispose() override;
  void changed() override {}

  void RecvInitInformationGroup(const CPacket_INFORMATION_INFO_RES& answer);  // starts anew from the tables
  void GetInformationList(int group, std::vector<int>& steps) const;          // written over the front of the list

  void UpdateInfoGroupState(int group, int next);  // E_NONE resets its steps
  void UpdateInformationState(int step, int next, int expected);
  bool CheckGroupState(int group, int state) const;
  bool CheckInformationState(int step, int state) const;

  // Appends the groups that are not complete, and that ask for missions, quests or achievements which all are.
  void CheckAccomplishedInformation(std::vector<int>& groups) const;

 private:
  void InitInformationGroup();
  void InitInformation();
  void ResetInformationState(int group);

  std::map<int, int> m_groupStates, m_stepStates;
  std::map<int, std::vector<int>> m_stepsByGroup;
};

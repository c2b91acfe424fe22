#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "objects/ref.h"

class kv_PSocketManager;
class vs_ActorEntity;
class vs_ChaseRegistry;
class vs_EntityFactory;
class vs_Fellow;
class vs_MessageDispatcher;
class vs_MissionStage;
class vs_SkillDataManager;
class vs_SocketServer;
class vs_User;
class vs_VSocketManager;
struct kv_Vector3D;
struct vs_Party;

// The game server that runs inside the process, one mission at a time. Requests come in through its socket, and all
// that happens goes out there as notices. It needs the tables, the files, the clocks and the late calls: no scene, no
// GPU, and given a party no player's database. A mission goes
//   CreateFromMission, Loaded_Event, MissionTimerStart and Start, Loop once a frame, DestoryMission.
class vs_VirtualServer final : public kv_IBase {
 public:
  static constexpr int NORMAL_REWARD_BOXES = 4, BOSS_REWARD_BOXES = 1;  // the rewards that the results of a run show

  static vs_VirtualServer& INST();
  static void reset();  // disposes it; the next INST() is a new one, on the switchboard's socket of that time

  vs_VirtualServer();
  void dispose() override;

  // Serves the waiting requests in any case. Unless it is stopped, or waits for a client that reads the brief or loads
  // behind a portal, the stage, the users and all others then take a step. The first one after a stop makes up for it.
  void Loop();
  void loopWithClock();  // state effects go by the game clock, which then stands still where the fight does
  void Start() { m_isPaused = false; }
  void Stop() { m_isPaused = true; }
  bool IsPause() const;

  vs_SocketServer& Socket() const { return *m_socket; }
  vs_VSocketManager& VSocketManager() const { return *m_socketManager; }
  static kv_PSocketManager& PhysicalSocket();

  // --- The mission. Each is null or empty without one. ---

  vs_EntityFactory* EntityFactory() const { return m_entities.get(); }
  vs_SkillDataManager* SkillDataManager() const { return m_skillData.get(); }
  vs_MissionStage* MissionStage() const { return m_stage.get(); }

  // Ends the mission before. After false there is none.
  bool CreateFromMission(std::uint32_t missionCid, int normalRewards, int bossRewards, int difficulty);
  bool CreateFromMission(std::uint32_t missionCid, int normalRewards, int bossRewards, int difficulty, vs_Party party);
  void Loaded_Event();       // brings the first monsters and the fellows, and stops the server
  void MissionTimerStart();  // the brief has been read; until then no Start() lets the fight begin
  void DestoryMission();     // also drops what waits in the socket

  void ForceClearMission();
  void KillAll();  // monsters leave without dying

  // --- Users. Each knows its party and its fellows. During a teleport they are not in the registry. ---

  std::span<const kv_Ref<vs_User>> users() const { return m_users; }
  vs_User* findUser(std::uint32_t uid) const;
  // Beside the first user, or at the mission's start without one. Null when it cannot be made, or its uid is taken.
  vs_User* addUser(vs_Party party);
  void removeUser(std::uint32_t uid);  // it leaves with its fellows and its partner, and is disposed
  // One of a user and its partner is on the field, first the user. The other one stands by: it is not in the registry.
  // False, and nothing changed, for one that is dead or there already, and while the other one is a dragon.
  bool takeTurn(std::uint32_t uid);

  // Of the first user.
  vs_User* Player() const { return m_users.empty() ? nullptr : m_users.front().get(); }
  std::span<const kv_Ref<vs_Fellow>> FellowList() const;
  int CurrentFellowFormationType() const;

  // For handlers: who sent the request that is being served, and the registered actor with that id if it is the sender
  // or one of its fellows. Else null.
  vs_User* sender() const;
  vs_ActorEntity* actorOfSender(std::uint32_t uid) const;

  // --- The places of a party around a target: see states/chase_registry.h ---

  void RegistChasePawn(vs_ActorEntity* actor, int chaseType, vs_ActorEntity* target, int skillCid);
  void ReleaseChasePawn(vs_ActorEntity* actor, vs_ActorEntity* target);
  int GetValidChaseOffset_Y(const vs_ActorEntity& actor, const vs_ActorEntity& target, int maxRange = 0) const;

 private:
  ~vs_VirtualServer() override;

  bool isWaiting() const;
  bool standsStill() const;  // a fight that has begun and is not decided waits or is stopped
  double takeStepTime();
  void forgetTime();  // since the last step
  vs_User* CreatePlayer(vs_Party party, const kv_Vector3D& position, vs_User* leader = nullptr);
  void welcome(std::span<const kv_Ref<vs_User>> users);
  void standBy(vs_User& user);
  bool CreateFellows(vs_User& user);
  static void awaken(vs_User& user);
  static void InitHPAll(vs_User& user);

  kv_Ref<vs_SocketServer> m_socket;
  kv_Ref<vs_VSocketManager> m_socketManager;
  kv_Ref<vs_MessageDispatcher> m_dispatcher;
  bool m_isPaused = false;
  std::int64_t m_previousTick;

  kv_Ref<vs_EntityFactory> m_entities;
  kv_Ref<vs_SkillDataManager> m_skillData;
  kv_Ref<vs_MissionStage> m_stage;
  std::unique_ptr<vs_ChaseRegistry> m_chasers;
  std::vector<kv_Ref<vs_User>> m_users;
  bool m_isLoaded = false, m_isBriefOpen = false;
};

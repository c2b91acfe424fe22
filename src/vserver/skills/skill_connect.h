#pragma once

#include <cstdint>
#include <vector>

class vs_ActorEntity;
class vs_MissionStage;
struct CSkillConnectData;

// The chain of skills that follow each other closely, one for the whole mission. Each change of a running chain goes
// out as a notice. Nothing counts before Init().
class vs_MissionSkillConnect {
 public:
  enum : int { STATUS_NONE, STATUS_RUNNING, STATUS_ENDED };

  void Init(vs_MissionStage&, int maxCount, int chainTimeMs);
  void OnTick(std::int64_t now);
  // Only users and fellows count. A count that has a skill in the table launches it on the actor's user, or
  // on the partner that fights in its place.
  void DoConnect(vs_ActorEntity* actor, int skillCid, int actionKey);

  // Its time stands still until all who paused it have resumed it or are dead, or one resumes it by force.
  void DoPause(vs_ActorEntity* actor);
  void DoResume(vs_ActorEntity* actor, bool force);
  void SendConnectNotify(vs_ActorEntity* actor) const;

  bool IsConnected() const { return m_count > 0; }
  bool IsPaused() const { return !m_pausers.empty(); }
  int ConnectCount() const { return m_count; }

 private:
  void passTime(std::int64_t now);
  CSkillConnectData describe() const;

  int m_maxCount = 0, m_chainTimeMs = 0;
  int m_count = 0;
  std::int64_t m_remainingMs = 0, m_lastTick = 0;  // so much was left then
  std::vector<std::uint32_t> m_pausers;
};

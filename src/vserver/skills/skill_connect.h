#pragma once

#include <cstdint>

class vs_ActorEntity;
class vs_MissionStage;

// The chain of skills that follow each other closely, one for the whole mission.
class vs_MissionSkillConnect {
 public:
  void Init(vs_MissionStage&, int /*maxCount*/, int /*chainTimeMs*/) {}
  void OnTick(std::int64_t /*now*/) {}
  void DoConnect(vs_ActorEntity*, int /*skillCid*/, int /*actionKey*/) {}
  void DoPause(vs_ActorEntity*) {}
  void DoResume(vs_ActorEntity*, bool /*force*/) {}
  void SendConnectNotify(vs_ActorEntity*) {}

  bool IsConnected() const { return false; }
  bool IsPaused() const { return false; }
  int ConnectCount() const { return 0; }
};

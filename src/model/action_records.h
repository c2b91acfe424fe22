#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "base/maths/geometry.h"
#include "data/enums/character_types.h"

// What an action of a model brings besides its pictures: signals, a mover, and how it carries its actor along. These
// are the records as files hold them; whoever plays the action does what they say.

// --- Signals: something happens at a moment of the animation. All entities that show the model share them. ---

struct kv_Signal_PlaySound {
  std::uint32_t sound = 0;
};

struct kv_Signal_PlayVoice {
  std::uint32_t sound = 0;
};

struct kv_Signal_PlayEffect {
  int effect = 0;  // its key
  DepthType depth = DepthType::front;
  double hue = 0;
  // An effect that is drawn for a character looking to the left has a partner that is drawn for the right.
  bool mirroring = false;
  const kv_Signal_PlayEffect* mirrored = nullptr;
};

struct kv_Signal_PlayShaking {
  bool shaking_x = false, shaking_y = false;
  double shakingPower = 0;
  int shakingCount = 0;  // of 0.05 s each
};

struct kv_Signal_CameraWorking {
  double zoom = 1, seconds = 0;
};

struct kv_BulletType {
  enum : int { NIL, MISSILE };
};

struct kv_Signal_Missile {
  static constexpr int m_BulletType = kv_BulletType::MISSILE;
  double m_fScalingZ = NAN, m_fVeloc = NAN, m_fForce = NAN, m_fDampping = NAN;
  int m_doing_effect = 0, m_shadow_effect = 0, m_ending_effect = 0;  // while it flies, below it, where it ends
  double m_doing_hue = 0, m_shadow_hue = 0, m_ending_hue = 0;
  bool m_bGuidedType = false;
  double m_ld_offsetX = NAN;
  kv_Vector3D m_vSourceOffset, m_vTargetOffset;
};

struct kv_Signal_DamageEvent {
  std::optional<kv_Signal_Missile> m_pSignal;  // the hit flies to its target
};

// Files hold these numbers or names. A missile has no record of its own: a damage event brings it.
KV_ENUM(kv_ESignalType, None, Sound, Effect, DamageEvent, Shaking, Voice, CameraWorking, Bullet_Missile);

struct kv_Signal {
  // In the order of kv_ESignalType, from Sound on.
  using Body = std::variant<kv_Signal_PlaySound, kv_Signal_PlayEffect, kv_Signal_DamageEvent, kv_Signal_PlayShaking,
                            kv_Signal_PlayVoice, kv_Signal_CameraWorking>;

  std::uint32_t dir = 0;  // a kv_eDIR value
  int OffsetMs = 0;       // from the start of the animation
  bool Trigger = false;   // also fires when the actor's mover begins to touch a target
  Body body;
  std::uint32_t ID = 0;  // a model gives each signal that it takes a new one

  static std::uint32_t nextID();
  kv_ESignalType EType() const { return int(body.index()) + 1; }
};

// --- Movers: the animation moves its entity by itself while a time block plays ---

KV_ENUM(ModelPhysicsType, None, Trajectory, Linear);

struct MoverSubTweenData {
  VPhysicsTweenType eTweenType;
  double startValue = 0, endValue = 0;  // added to a scale of 1, or degrees
  std::string transition = "linear";
  double timeBeginRate = 0, timeEndRate = 1;  // of the mover's time
  double pivot_u = 0, pivot_v = -0.5;         // of the view box
};

struct MoverTrajectoryData {
  double angleRadian = 0.785398, gravity = 1;  // upwards is positive
  double elastic = 0, friction = 0;            // of the speed that a bounce keeps upwards, and loses along the ground
};

struct MoverLinearData {
  double velocity = 100;
};

struct MoverDataBase {
  int m_aniBlockIndex = -1;
  std::vector<MoverSubTweenData> vecSubData;
  std::variant<MoverTrajectoryData, MoverLinearData> kind;  // in the order of ModelPhysicsType

  ModelPhysicsType modelPhysicsType() const { return int(kind.index()) + 1; }
};

// --- Masses: an attack carries its actor towards the target, a stretch of the animation at a time ---

struct kv_MassData {
  bool IsLinkedData = false;                                          // begins where and as fast as the one before ends
  double StartTime = 0, Duration = 0;                                 // seconds
  double DistanceRate = 0, DistanceAbs = 0;                           // of the way to the target, and in units
  double LengthVelRate_XY = 0, LengthVelAbs_XY = 0, LengthVel_Z = 0;  // speeds at its start
  double LengthAccRate_XY = 0, LengthAccAbs_XY = 0, LengthAcc_Z = 0;
};

struct kv_MassAnitimeContainer {
  bool IsTargetAsPos = false;  // else the way ends where the two bodies touch
  std::vector<kv_MassData> records;

  int GetLength() const { return int(records.size()); }
  const kv_MassData* GetDataAt(int index) const;  // null outside the list
  double GetStartPosRate(int index) const;        // the share of the way that those before it cover
  double GetTimeToNext() const;                   // when the last one ends

  // Editing fits the linked neighbours to the change. An index outside the list does nothing.
  void AddMass(const kv_MassData& record) { InsertMassAt(GetLength(), record); }
  void InsertMassAt(int index, const kv_MassData& record);
  void RemoveMassAt(int index);
  void MoveMass(int from, int to);
  void InvalidateMass(int index);  // this record stays as it is
};

// Motion at a constant acceleration.
namespace kv_MassCalculateHelper {

double CalcAccByGivenV0(double distance, double duration, double startSpeed);  // 0 for no duration
double CalcTime(double distance, double startSpeed, double acceleration);      // not finite when it never arrives

}  // namespace kv_MassCalculateHelper

// --- How long an action takes, and how fast it moves its actor. Movement and battles count with it. ---

KV_ENUM(ModelStateType, None, Attack, Move, SkillCasting, SkillLaunch);

struct kv_ModelTimeData {
  ModelStateType modelStateType;
  int stateKey = 0;  // of an attack: 1 for the critical one
  int duration = 0;  // ms
  double moveSpeed = 0;

  static kv_ModelTimeData of(std::uint32_t animationType,
                             int duration);  // with the type and key that it is filed under
};

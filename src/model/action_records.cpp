/*
 * Keeps the mass records of an attack fitted to each other while they are edited, and does the
 * arithmetic of motion at constant acceleration. An edit changes the list first and then calls
 * InvalidateMass(), which leaves one record as it is and walks outwards from it as long as records
 * are linked: leadInto() fits those before it, follow() those after it. Besides, signals get their
 * ids here, and animation types are turned into the type and key of a time record.
 */
#include "model/action_records.h"

#include <algorithm>

#include "model/action_key.h"

namespace {

// A mass moves by a share of the way to the target and by units, each with a speed and an acceleration of its own.
struct Motion {
  double kv_MassData::*distance, kv_MassData::*speed, kv_MassData::*acceleration;

  double endSpeed(const kv_MassData& mass) const { return mass.*speed + mass.*acceleration * mass.Duration; }
  void fitAcceleration(kv_MassData& mass) const {
    mass.*acceleration = kv_MassCalculateHelper::CalcAccByGivenV0(mass.*distance, mass.Duration, mass.*speed);
  }
};
// Linking fits only these two; the Z speed and acceleration stay as they are.
constexpr Motion MOTIONS[] = {
    {&kv_MassData::DistanceRate, &kv_MassData::LengthVelRate_XY, &kv_MassData::LengthAccRate_XY},
    {&kv_MassData::DistanceAbs, &kv_MassData::LengthVelAbs_XY, &kv_MassData::LengthAccAbs_XY}};

// At constant acceleration, start and end speed add up to twice the distance over the duration, so
// what one loses the other gains. A way of 10 in 2 s from speed 3 ends at 7; to lead into speed 5
// it starts at 3 - (5 - 7) = 5. This comes before the new Duration, as endSpeed() needs the old
// one.
void leadInto(kv_MassData& mass, const kv_MassData& next) {
  for (const Motion& motion : MOTIONS) mass.*motion.speed -= next.*motion.speed - motion.endSpeed(mass);
  mass.Duration = next.StartTime - mass.StartTime;
  for (const Motion& motion : MOTIONS) motion.fitAcceleration(mass);
}

// The end stays where it is: after a record that ends at 1.0, one from 1.2 to 1.7 becomes 1.0 to
// 1.7.
void follow(kv_MassData& mass, const kv_MassData& before) {
  const double gap = mass.StartTime - (before.StartTime + before.Duration);
  mass.StartTime -= gap;
  mass.Duration += gap;
  for (const Motion& motion : MOTIONS) {
    mass.*motion.speed = motion.endSpeed(before);
    motion.fitAcceleration(mass);
  }
}

}  // namespace

// Ids run from 128 to 0xFFFFFFFE and then start over; the first one given is 129.
std::uint32_t kv_Signal::nextID() {
  constexpr std::uint32_t LOWEST = 128, COUNT = 0xFFFFFFFF - LOWEST;
  static std::uint32_t seed = 0;
  seed = (seed + 1) % COUNT;
  return LOWEST + seed;
}

double kv_MassCalculateHelper::CalcAccByGivenV0(double distance, double duration, double startSpeed) {
  return duration == 0 ? 0 : 2 * (distance - startSpeed * duration) / (duration * duration);
}

double kv_MassCalculateHelper::CalcTime(double distance, double startSpeed, double acceleration) {
  if (distance == 0) return 0;
  // Without a division by the acceleration, 0 works too: 10 units at speed 5 take 20 / 10 = 2 s.
  // The root of a negative number is NaN, which fails the comparison below and so gives INFINITY.
  const double speeds = startSpeed + std::sqrt(startSpeed * startSpeed + 2 * acceleration * distance);
  return speeds > 0 ? 2 * distance / speeds : INFINITY;
}

const kv_MassData* kv_MassAnitimeContainer::GetDataAt(int index) const {
  return index >= 0 && index < GetLength() ? &records[std::size_t(index)] : nullptr;
}

double kv_MassAnitimeContainer::GetStartPosRate(int index) const {
  double share = 0;
  for (int i = 0; i < std::min(index, GetLength()); ++i) share += GetDataAt(i)->DistanceRate;
  return share;
}

double kv_MassAnitimeContainer::GetTimeToNext() const {
  return records.empty() ? 0 : records.back().StartTime + records.back().Duration;
}

void kv_MassAnitimeContainer::InsertMassAt(int index, const kv_MassData& record) {
  if (index < 0 || index > std::ssize(records)) return;
  records.insert(records.begin() + index, record);
  InvalidateMass(index);
}

void kv_MassAnitimeContainer::RemoveMassAt(int index) {
  if (!GetDataAt(index)) return;
  records.erase(records.begin() + index);
  InvalidateMass(index - 1);
}

void kv_MassAnitimeContainer::MoveMass(int from, int to) {
  if (!GetDataAt(from) || !GetDataAt(to)) return;
  // A copy, since erase() would leave a pointer into the list dangling. The target index counts
  // after the removal: 0 to 2 turns a, b, c into b, c, a.
  const kv_MassData record = *GetDataAt(from);
  records.erase(records.begin() + from);
  records.insert(records.begin() + to, record);
  InvalidateMass(std::min(from, to));
}

void kv_MassAnitimeContainer::InvalidateMass(int index) {
  if (!GetDataAt(index)) return;
  for (auto i = std::size_t(index); i > 0 && records[i].IsLinkedData; --i) leadInto(records[i - 1], records[i]);
  for (auto i = std::size_t(index) + 1; i < records.size() && records[i].IsLinkedData; ++i)
    follow(records[i], records[i - 1]);
}

kv_ModelTimeData kv_ModelTimeData::of(std::uint32_t animationType, int duration) {
  constexpr int CRITICAL = 10;
  const int sub = int(kv_FsmType::GetSubType(animationType));
  switch (kv_FsmType::GetFsmType(animationType)) {
    case kv_FsmType::ATTACK:
      // The comparison becomes the key: ATTACK_010 gives 1, any other attack 0.
      return {ModelStateType::Attack, sub == CRITICAL, duration};
    case kv_FsmType::MOVE:
      return {ModelStateType::Move, sub, duration};
    case kv_FsmType::SKILL_CASTING:
      return {ModelStateType::SkillCasting, sub, duration};
    case kv_FsmType::SKILL_LAUNCH:
      return {ModelStateType::SkillLaunch, sub, duration};
    default:
      return {ModelStateType::None, sub, duration};
  }
}

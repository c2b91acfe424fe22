#include "model/action_records.h"

namespace {

// A mass moves by a share of the way to the target and by units, each with a speed and an acceleration of its own.
struct Motion {
  double kv_MassData::*distance, kv_MassData::*speed, kv_MassData::*acceleration;

  double endSpeed(const kv_MassData& mass) const { return mass.*speed + mass.*acceleration * mass.Duration; }
  void fitAcceleration(kv_MassData& mass) const {
    const double time = mass.Duration;
    mass.*acceleration = time == 0 ? 0 : 2 * (mass.*distance - mass.*speed * time) / (time * time);
  }
};
constexpr Motion MOTIONS[] = {
    {&kv_MassData::DistanceRate, &kv_MassData::LengthVelRate_XY, &kv_MassData::LengthAccRate_XY},
    {&kv_MassData::DistanceAbs, &kv_MassData::LengthVelAbs_XY, &kv_MassData::LengthAccAbs_XY}};

void leadInto(kv_MassData& mass, const kv_MassData& next) {
  for (const Motion& motion : MOTIONS) mass.*motion.speed -= next.*motion.speed - motion.endSpeed(mass);
  mass.Duration = next.StartTime - mass.StartTime;
  for (const Motion& motion : MOTIONS) motion.fitAcceleration(mass);
}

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

void kv_MassAnitimeContainer::InsertMassAt(int index, const kv_MassData& record) {
  if (index < 0 || index > std::ssize(records)) return;
  records.insert(records.begin() + index, record);
  InvalidateMass(index);
}

void kv_MassAnitimeContainer::RemoveMassAt(int index) {
  if (index < 0 || index >= std::ssize(records)) return;
  records.erase(records.begin() + index);
  InvalidateMass(index - 1);
}

void kv_MassAnitimeContainer::InvalidateMass(int index) {
  if (index < 0 || index >= std::ssize(records)) return;
  for (auto i = std::size_t(index); i > 0 && records[i].IsLinkedData; --i) leadInto(records[i - 1], records[i]);
  for (auto i = std::size_t(index) + 1; i < records.size() && records[i].IsLinkedData; ++i)
    follow(records[i], records[i - 1]);
}

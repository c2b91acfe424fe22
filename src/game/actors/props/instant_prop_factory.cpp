/*
 * Throws drops away from where a blow came from and keeps finished ones in a pool per item group.
 * InitFactory stores the direction, fan and flight values that later Allocate calls read, so it
 * has to run before the drops it is meant for. Allocate takes a prop from the group's pool or
 * makes one, and Restore brings it back.
 */
#include "game/actors/props/instant_prop_factory.h"

#include <cmath>
#include <numbers>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/items/instance_item_tables.h"
#include "platform/clock.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"

namespace {
constexpr double START_HEIGHT = 0.3;  // of the source's view box
}  // namespace

void kv_InstantPropFactory::dispose() {
  Clear();
  kv_IBase::dispose();
}

void kv_InstantPropFactory::Clear() {
  for (auto& [group, pool] : m_pools) pool.Clear(true);
}

void kv_InstantPropFactory::InitFactory(const kv_Vector3D& damageFrom, double angleElevation, double angleSpread,
                                        double gravityRate, double elastic, double friction) {
  m_throw = {angleElevation, gravityRate, elastic, friction};
  m_spread = angleSpread;
  const kv_Vector3D from = damageFrom.normalized();
  // A level blow gives 0, one from straight above or below half a pi in size. Negating both axes
  // below turns the direction round: a blow from +x throws towards -x.
  m_incidence = std::atan2(from.z, std::hypot(from.x, from.y));
  m_direction = std::atan2(-from.y, -from.x);
}

kv_Ref<Net_InstantProp> kv_InstantPropFactory::Allocate(int itemGroup, int instantType, double startLength,
                                                        double endLength, std::uint32_t sourceId,
                                                        std::uint32_t attackerId) {
  const auto pool = m_pools.find(itemGroup);
  kv_Ref<Net_InstantProp> prop = pool != m_pools.end() ? pool->second.Dequeue() : nullptr;
  if (prop) prop->Reset();
  else
    prop = kv_MakeEntity<Net_InstantProp>(kv_UID_RANGE::NewNextEmptyUID(EntityType::PROP), itemGroup, attackerId,
                                          instantType);
  const kv_CoreEntity* const source = kv_EntityFactory::GetInRunning(sourceId);
  if (prop && source) launch(*prop, startLength, endLength, *source, attackerId);
  return prop;
}

void kv_InstantPropFactory::launch(Net_InstantProp& prop, double startLength, double endLength,
                                   const kv_CoreEntity& source, std::uint32_t attackerId) const {
  const auto* figure = dynamic_cast<const kv_FsmEntity*>(&source);
  const double height = figure && figure->ViewAABB() ? figure->ViewAABB()->height : 0;
  // Smaller z is higher: a view box of height 200 puts the start 60 above the source's position,
  // and without a box it is the position itself.
  const kv_Vector3D start = source.CurPos() - kv_Vector3D{0, 0, START_HEIGHT * height};
  const auto* row = kv_DataFactory::InstanceItemGroupInfo().Get(prop.CID());
  if (row) prop.Load(row->m_Appearance);
  const kv_Vector3D way = chooseWay(startLength, endLength);
  prop.InitInstantProp(attackerId, start, {start.x + way.x, start.y + way.y}, m_throw);
}

// The flatter the blow, the farther they may fly, and those in the middle of the fan the farthest.
kv_Vector3D kv_InstantPropFactory::chooseWay(double startLength, double endLength) const {
  const double turn = m_spread * (platform::random() - 0.5);
  const double length = endLength - startLength;
  // With lengths 75 and 225, a level blow makes farther 0 and nearer 150: 75 to 225 in the middle
  // of the fan, but at most 187.5 at a turn of a quarter pi, where middle is 0.75. A vertical blow
  // makes both 75, so the random part cancels out and the distance is 150.
  const double nearer = (1 + std::cos(m_incidence)) / 2 * length, farther = length - nearer;
  const double middle = 1 - std::abs(turn) / std::numbers::pi;
  const double distance = farther + startLength + (nearer - farther) * middle * platform::random();
  return {distance * std::cos(m_direction + turn), distance * std::sin(m_direction + turn)};
}

void kv_InstantPropFactory::Restore(const kv_Ref<Net_InstantProp>& prop) {
  prop->Reset();
  const auto pool = m_pools.try_emplace(prop->CID(), int(kv_ConstVars::INSTANTMGR_COUNT_VISIBLE)).first;
  // The first return of a group creates its pool. A prop that the pool does not take is disposed
  // of.
  if (!pool->second.Enqueue(prop)) prop->dispose();
}

void kv_InstantPropFactory::RegistCaching(kv_CoreEntity& player) {
  // With the player as source, launch loads the model, and the pooled prop keeps it for the
  // group's next drop.
  for (int group = FIRST_LIMIT_POINT_GROUP; group <= LAST_LIMIT_POINT_GROUP; ++group)
    if (const auto prop = Allocate(group, kv_InstantEntityType::E_INSTANTITEM, NEAREST, FARTHEST, player.ID(), 0))
      Restore(prop);
}

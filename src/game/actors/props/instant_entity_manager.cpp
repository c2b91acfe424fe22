/*
 * Follows dropped props from their appearance to the server's answer. A pick-up is first queued
 * for its collector, then collect() moves it from the picked to the asked items and sends the
 * request, and the Recv methods take it from there and tell the prop. Props that fly to somebody
 * leave the entity registry for m_tracked, and from then on are updated and drawn here. Removals
 * wait for the next Update().
 */
#include "game/actors/props/instant_entity_manager.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "engine/core_engine.h"
#include "game/actors/net_core_entity.h"
#include "game/actors/props/instant_prop_factory.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/network_util.h"
#include "world/action_events/battle_event_helper.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"

using Vars = kv_ConstVars;

namespace {

CPacket_INSTANCE_ITEM_REQ& emptyRequest(int actionKey) {
  auto& request = kv_DefClientPacket::INST().Cached<CPacket_INSTANCE_ITEM_REQ>();
  request.m_nActionKey = actionKey;
  // The request object is used again, so the records of the last one have to go.
  request.m_InstanceItemListVec.clear();
  return request;
}

}  // namespace

InstantEntityManager* InstantEntityManager::running() {
  const auto* const scene = dynamic_cast<const PropScene*>(kv_RunningScene());
  return scene ? scene->InstantEntityMgr() : nullptr;
}

InstantEntityManager::InstantEntityManager(kv_InstantPropFactory& factory) : m_factory(&factory) {}
InstantEntityManager::~InstantEntityManager() = default;

void InstantEntityManager::dispose() {
  Clear();
  kv_IBase::dispose();
}

void InstantEntityManager::Clear() {
  m_removals.clear();
  m_visible.clear();
  m_collectors.clear();
  // The list is emptied before the loop, so whatever grant() sets off finds no tracked props.
  // Those still in the registry are not disposed of here.
  for (const auto& prop : std::exchange(m_tracked, {})) {
    prop->grant();
    prop->dispose();
  }
}

// --- Who is there ---

void InstantEntityManager::RegistHost(kv_CoreEntity& host) {
  // Registering a host again drops whatever it had picked or asked for.
  m_collectors.insert_or_assign(host.ID(), InstanceCollectingData{});
}

InstantEntityManager::InstanceCollectingData* InstantEntityManager::dataOf(std::uint32_t host) {
  const auto found = m_collectors.find(host);
  return found == m_collectors.end() ? nullptr : &found->second;
}

kv_Ref<Net_InstantProp> InstantEntityManager::find(std::uint32_t uid) const {
  // A flying prop is no longer in the registry, so both places have to be searched.
  const auto flying = std::ranges::find(m_tracked, uid, [](const auto& prop) { return prop->ID(); });
  return flying != m_tracked.end() ? *flying : dynamic_cast<Net_InstantProp*>(kv_EntityFactory::GetInRunning(uid));
}

// Looks in the registry alone: a prop that is already flying does not count.
bool InstantEntityManager::IsExist(std::uint32_t uid) { return kv_EntityFactory::GetInRunning(uid) != nullptr; }

bool InstantEntityManager::IsValidVisibleCount() const {
  // Flying props still count, as their IDs stay in m_visible until remove().
  return std::ssize(m_visible) < Vars::INSTANTMGR_COUNT_VISIBLE;
}

void InstantEntityManager::RegistInstancePropEntity(int itemGroup, std::uint32_t consumer,
                                                    const kv_Ref<Net_InstantProp>& prop, kv_CoreEntity* trackingTarget,
                                                    const kv_Vector3D& offset) {
  if (!prop) return RegistUnseen(itemGroup, consumer, 1);
  prop->SetTrackingTarget(trackingTarget, offset);
  kv_EntityFactory* const registry = kv_EntityFactory::Running();
  // A prop that the registry refuses goes back to the factory and is not counted as visible.
  if (!registry || !registry->Register(prop, true)) return m_factory->Restore(prop);
  m_visible.push_back(prop->ID());
}

void InstantEntityManager::RegistUnseen(int itemGroup, std::uint32_t consumer, int count) {
  const std::uint32_t unseen = Vars::INSTANTENTITYMANAGER_UID_INVISIBLE_INSTANT;
  auto* data = dataOf(consumer);
  if (!data || count < 1) return;
  if (!isLimitPointGroup(itemGroup))
    return RegistHPItem(consumer, itemGroup, unseen);  // of several the last one counts
  // Items that await an answer take up room as well as those not yet sent.
  std::size_t waiting = data->pickedLP.size();
  for (const auto& [group, props] : data->askedLP) waiting += props.size();
  // The inner minimum keeps the unsigned subtraction from wrapping when more are waiting than
  // MOST_UNSEEN. With room for 3, a count of 5 adds 3 and the rest are dropped.
  const std::size_t room = MOST_UNSEEN - std::min<std::size_t>(waiting, MOST_UNSEEN);
  data->pickedLP.insert(data->pickedLP.end(), std::min(std::size_t(count), room), {itemGroup, unseen});
}

void InstantEntityManager::StartInstantPropTracking(std::uint32_t uid) {
  const auto prop = find(uid);
  // The local reference keeps the prop alive between leaving the registry and joining the list.
  if (prop && kv_EntityFactory::Running()->Remove(uid)) m_tracked.push_back(prop);
}

// Just noted down, so a prop may ask for its own removal while the lists are being walked.
void InstantEntityManager::RemovingInstancePropEntity(std::uint32_t uid) { m_removals.push_back(uid); }

void InstantEntityManager::remove(std::uint32_t uid, kv_EntityFactory& registry) {
  const auto prop = find(uid);
  if (!prop) return;
  // A prop is either flying or registered, so the registry is asked only if the list did not have
  // it.
  if (std::erase(m_tracked, prop) == 0) registry.Remove(uid);
  std::erase(m_visible, uid);
  m_factory->Restore(prop);
}

// --- Picking up ---

void InstantEntityManager::ForceDoCollide(Net_InstantProp& prop) {
  if (kv_CoreEntity* attacker = kv_EntityFactory::GetInRunning(prop.AttackerUID())) prop.DoCollide(*attacker);
}

void InstantEntityManager::RegistLPItem(std::uint32_t collector, int itemGroup, std::uint32_t prop) {
  if (auto* data = dataOf(collector)) data->pickedLP.push_back({itemGroup, prop});
}

// The one whose place is taken lies there until it is claimed again.
void InstantEntityManager::RegistHPItem(std::uint32_t collector, int itemGroup, std::uint32_t prop) {
  auto* data = dataOf(collector);
  if (!data) return;
  // One healing item waits at a time. The collector lets go of the former one before the new one
  // takes its place.
  if (const auto before = data->pickedHP ? find(data->pickedHP->prop) : nullptr) before->forgetCollector();
  data->pickedHP = {itemGroup, prop};
}

void InstantEntityManager::collect(double elapsed) {
  for (auto& [host, data] : m_collectors) {
    if (!data.isPending()) continue;
    m_collectingTime += elapsed;
    // Picks gather until enough time has built up, so several in quick succession share one
    // request.
    if (m_collectingTime < Vars::INSTANTMGR_TIME_COLLECTINGFLUSH) continue;
    m_collectingTime = 0;
    flushLP(data);
    flushHP(data);
  }
}

void InstantEntityManager::flushLP(InstanceCollectingData& data) {
  if (data.pickedLP.empty()) return;
  // Sorting puts equal groups side by side, which the test against the last record needs. Picks of
  // groups 7, 6, 7 become 6, 7, 7 and give two records.
  std::ranges::stable_sort(data.pickedLP, {}, &Item::group);
  CPacket_INSTANCE_ITEM_REQ& request = emptyRequest(0);
  auto& records = request.m_InstanceItemListVec;
  for (const Item& item : data.pickedLP) {
    if (records.empty() || records.back().m_ItemGroupCID != item.group) records.push_back({item.group, 1, 0});
    ++records.back().m_nCount;
    // The request names groups and not props, so the IDs are kept here to be matched when the
    // answer comes.
    data.askedLP[item.group].push_back(item.prop);
  }
  data.pickedLP.clear();
  kv_NetworkUtil::CurrentSocket().Send(request);
}

void InstantEntityManager::flushHP(InstanceCollectingData& data) {
  if (!data.pickedHP) return;
  const int key = kv_BattleEventHelper::GenCommonActionKey();
  const Item item = *std::exchange(data.pickedHP, std::nullopt);
  // Filed before sending, so that the answer finds it however soon it comes. The key tells this
  // request from others still open.
  data.askedHP.insert_or_assign(key, item);
  CPacket_INSTANCE_ITEM_REQ& request = emptyRequest(key);
  request.m_InstanceItemListVec.push_back({item.group, 1, 1});
  kv_NetworkUtil::CurrentSocket().Send(request);
}

// --- Answers ---

bool InstantEntityManager::RecvHPTracking(std::uint32_t collector, int actionKey, int value, int statusType) {
  auto* data = dataOf(collector);
  // Taking the entry out means that a second answer with the same key finds nothing and returns
  // false.
  const auto asked = data ? data->askedHP.extract(actionKey) : std::map<int, Item>::node_type();
  const auto prop = asked ? find(asked.mapped().prop) : nullptr;
  if (prop) prop->Recv_CollectingItem(value, statusType);
  return prop != nullptr;
}

int InstantEntityManager::RecvLPTracking(std::uint32_t collector, int itemGroup, int pointsOfOne, int count,
                                         int statusType) {
  auto* data = dataOf(collector);
  // Asking first keeps the lookup below from creating an empty entry for a group never requested.
  if (!data || !data->askedLP.contains(itemGroup)) return count;
  auto& props = data->askedLP[itemGroup];
  // Counts the points no prop could show. For a count of 3 with one real prop and one unseen item
  // asked for, the real one is told and 2 comes back.
  int missing = count;
  for (; count > 0 && !props.empty(); --count) {
    const std::uint32_t uid = props.back();
    // Taken off before the prop is told, so the same ID cannot be answered twice.
    props.pop_back();
    const auto prop = uid != Vars::INSTANTENTITYMANAGER_UID_INVISIBLE_INSTANT ? find(uid) : nullptr;
    if (!prop) continue;
    prop->Recv_CollectingItem(pointsOfOne, statusType);
    --missing;
  }
  return missing;
}

void InstantEntityManager::RecvEraseTrashLP(std::uint32_t collector, int itemGroup, int count) {
  auto* data = dataOf(collector);
  if (!data || !data->askedLP.contains(itemGroup)) return;
  auto& props = data->askedLP[itemGroup];
  for (; count > 0 && !props.empty(); --count) {
    const auto prop = find(props.back());
    props.pop_back();
    if (prop) prop->Recv_EraseItem();
  }
}

// The answer does not say of what: whatever it grants has been told before.
void InstantEntityManager::RecvRefusal(std::uint32_t collector) {
  auto* data = dataOf(collector);
  if (!data) return;
  // The call empties the lists but leaves the groups in the map, so this loop over it stays valid.
  for (const auto& [group, props] : data->askedLP) RecvEraseTrashLP(collector, group, int(props.size()));
  for (const auto& [key, item] : std::exchange(data->askedHP, {}))
    if (const auto prop = find(item.prop)) prop->Recv_EraseItem();
}

void InstantEntityManager::grantLimitPoints() {
  // Goes over a copy, as granting may change the list of visible props.
  for (const std::uint32_t uid : std::vector(m_visible))
    if (const auto prop = find(uid); prop && isLimitPointGroup(prop->CID())) prop->grant();
}

// --- The frame ---

void InstantEntityManager::Update(double elapsed, kv_IMap*, kv_EntityFactory& registry) {
  // Removals asked for while these are carried out wait for the next frame.
  const auto removals = std::exchange(m_removals, {});
  for (const std::uint32_t uid : removals) remove(uid, registry);
  // An update may shorten the list, hence the walk from the end and the second test of the index.
  // The reference holds the prop until its update returns.
  for (std::size_t i = m_tracked.size(); i-- > 0;)
    if (i < m_tracked.size()) kv_Ref(m_tracked[i])->Update(elapsed);
  // Comes last, so what was picked up during the updates above is already considered.
  collect(elapsed);
}

void InstantEntityManager::Render(kv_IRenderer& renderer, kv_IMap* world) {
  if (!world) return;
  for (const auto& prop : m_tracked) {
    // The screen position has to be renewed before drawing, since the prop moves in Update().
    prop->UpdateScreenGeometry(*world);
    prop->Render(renderer);
  }
}

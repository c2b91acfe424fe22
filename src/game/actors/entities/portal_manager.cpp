/*
 * Keeps a list of portals, to open, close and search them as a group. The entries are weak, so the
 * list keeps no portal alive, and both walks skip those that are gone. find() gives the first
 * match in order of registration and serves the lookups by id, by open state and by position,
 * while forEach() carries out the changes to the whole group.
 */
#include "game/actors/entities/portal_manager.h"

#include <vector>

#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "game/scenes/ticker/system_messages.h"
#include "world/entities/portal.h"
#include "world/maps/map.h"

namespace PortalManager {

namespace {

auto& portals = *new std::vector<kv_Weak<kv_Portal>>;

// The result is a plain pointer that does not keep the portal alive.
template <class Test>
kv_Portal* find(Test test) {
  for (const kv_Weak<kv_Portal>& entry : portals)
    if (const auto portal = entry.lock(); portal && test(*portal)) return portal.get();
  return nullptr;
}

template <class Visit>
void forEach(Visit visit) {
  // Walks a copy, so a visit that adds to the list or clears it cannot upset the loop.
  for (const kv_Weak<kv_Portal>& entry : std::vector(portals))
    if (const auto portal = entry.lock()) visit(*portal);
}

kv_Portal* withId(std::uint32_t uid) {
  return find([uid](const kv_Portal& portal) { return portal.ID() == uid; });
}

void setOpen(kv_Portal& portal, bool isOpen) {
  portal.setVisible(isOpen);
  portal.setEnabled(isOpen);
}

void tellOpened() { EtcHelper::PrintIndicatingMessage(kv_TextL10N::INST().Get(kv_ConstTIDs::PORTALMGR_OPENPORTAL)); }

}  // namespace

void Reset() { portals.clear(); }

bool Regist(kv_Portal& portal) {
  // Portals that are gone do not count, so their ids can be registered again.
  if (withId(portal.ID())) return false;
  portals.emplace_back(&portal);
  return true;
}

void SetEnableAll(bool bEnable) {
  forEach([bEnable](kv_Portal& portal) {
    // Asked before setOpen(), which would hide the difference. Of three portals with one already
    // open, two are announced.
    if (bEnable && !portal.Enabled()) tellOpened();
    setOpen(portal, bEnable);
  });
}

// Unlike SetEnableAll(), this announces a portal even if it was open already.
void SetMultiEnableAll(bool bEnable) {
  forEach([bEnable](kv_Portal& portal) {
    setOpen(portal, bEnable);
    portal.MultiPlayNormal();
    if (bEnable) tellOpened();
  });
}

void SetMultiWaitIdle() {
  forEach([](kv_Portal& portal) { portal.MultiPlayIdle(); });
}

bool IsEnable(std::uint32_t uid) {
  const kv_Portal* const portal = withId(uid);
  return portal && portal->Enabled();
}

kv_Portal* GetMultiPortal() {
  return find([](const kv_Portal& portal) { return portal.Enabled(); });
}

// Finds the open portal on which the target stands. Both positions are taken to the screen, and
// their difference is tested because the pick box is relative to its portal: a foot at (110, 95)
// and a portal at (100, 100) test the point (10, -5).
kv_Portal* Detecting(const kv_IGeometryWorld* geoworld, const kv_CoreEntity* target) {
  const auto foot = geoworld && target ? geoworld->ConvLogicToScreen(target->CurPos()) : std::nullopt;
  if (!foot) return nullptr;
  return find([&](const kv_Portal& portal) {
    const auto place = geoworld->ConvLogicToScreen(portal.CurPos());
    return portal.Enabled() && place && portal.PickAABB() &&
           qd_RectangleHelper::IsInPoint(*portal.PickAABB(), {foot->x - place->x, foot->y - place->y});
  });
}

}  // namespace PortalManager

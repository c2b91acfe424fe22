/*
 * Moves the player about the city by taps and then polls the running scene until the effect shows.
 * A change of sector has two halves: a tap in the navigation or repeated steps towards a portal,
 * then awaitSector, which holds the next tap back until the loading is over and input is free.
 * Entities are looked up afresh in the factory, and their map positions go through onScreen before
 * a tap.
 */
#include "support/journeys/city_robot.h"

#include "data/enums/screen_ids.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/metropolis/step_metropolis.h"
#include "support/journeys/second_client.h"
#include "world/entities/entity_factory.h"
#include "world/maps/world.h"

void CityRobot::goToCity(Where where) {
  tapNavi(NaviNodeId::HOME_TO_CITY, where);
  awaitSector(0, where);
}

void CityRobot::goToUpperTown(Where where) {
  // Asks for the index alone. World, loading bar and input lock are left to awaitSector below.
  const auto hasArrived = [] { return Step_MetroPolis::running()->DoingSectorIndex() == 1; };
  takePortal("path", hasArrived, where);
  awaitSector(1, where);
}

void CityRobot::awaitSector(int sector, Where where) {
  const auto hasArrived = [&] {
    const Step_MetroPolis* const city = Step_MetroPolis::running();
    return city && city->DoingSectorIndex() == sector && city->World() && !qd_LoadingBarHelper::NowLoading() &&
           !client().IsLock_Input();
  };
  until(hasArrived, SecondClient::PATIENCE_MS, where);
}

// Null stands for three cases: no city scene, no factory yet, or nobody of that name. Of
// namesakes, the first one found counts.
kv_Ref<Metro_User> CityRobot::userCalled(std::string_view name) {
  const Step_MetroPolis* const city = Step_MetroPolis::running();
  if (!city || !city->EntityFactory()) return nullptr;
  const auto found = city->EntityFactory()->Find_All([&](kv_CoreEntity& entity) {
    const auto* const user = dynamic_cast<Metro_User*>(&entity);
    return user && user->Name() == name;
  });
  return found.empty() ? nullptr : kv_Ref(dynamic_cast<Metro_User*>(found.front().get()));
}

void CityRobot::awaitUser(std::string_view name, bool isThere, Where where) {
  // With isThere false this also holds at once while no city scene runs, since userCalled gives
  // null then.
  until([&] { return bool(userCalled(name)) == isThere; }, SecondClient::PATIENCE_MS, where);
}

void CityRobot::tapUser(std::string_view name) {
  // The user must be there, as the result is used unchecked; awaitUser comes first. The tap lands
  // 40 above the feet: (400, 300) becomes (400, 260).
  const kv_Point feet = onScreen(userCalled(name)->CurPos());
  tapAt({feet.x, feet.y - 40});
}

void CityRobot::visit(const kv_CoreEntity& place, int screen, Where where) {
  goToRoot(where);
  wait(500, where);
  // The place is converted anew each turn, because the view may have moved with the player. One
  // out of reach is clamped, so x = 1400 becomes 850 and the tap still leads in its direction.
  for (int taps = 0; !isOpen(screen); ++taps) {
    if (taps == 30) fail("the way there is too long", where);
    const kv_Point feet = onScreen(place.CurPos());
    tapOnTheWay({std::clamp(feet.x, 250.0, 850.0), std::clamp(feet.y - 40, 150.0, 500.0)}, where);
    wait(1000, where);
  }
  wait(500, where);
}

// The NPC must be in the running scene. The reference keeps nothing alive, so don't hold it across
// a change of scene.
const kv_CoreEntity& CityRobot::person(std::string_view name) {
  const int cid = NPCCID::names().value(name);
  return *kv_EntityFactory::Running()
              ->Find_All(
                  [=](kv_CoreEntity& entity) { return entity.EType() == EntityType::NPC && entity.CID() == cid; })
              .at(0);
}

void CityRobot::walkTowards(const kv_Vector3D& place, Where where) {
  const kv_Rectangle view = client().GetViewPort();
  const kv_Point point = onScreen(place);
  // In a view 1000 wide, a place at x = 1300 is tapped at 800. The view must be at least 400 by
  // 300, or the clamp's limits would cross.
  tapOnTheWay({std::clamp(point.x, 200.0, view.width - 200), std::clamp(point.y, 150.0, view.height - 150)}, where);
  wait(500, where);
}

void CityRobot::tapOnTheWay(kv_Point point, Where where) {
  constexpr auto ENCOUNTER = UIFileCID::UserInfoMini;  // the last tap has met another player
  if (isOpen(ENCOUNTER)) tap(ENCOUNTER, "event_2", where);
  tapAt(point);
}

void CityRobot::takePortal(std::string_view kind, const std::function<bool()>& hasArrived, Where where) {
  const int row = PortalCID::names().value(kind);
  const auto portals = kv_EntityFactory::Running()->Find_All(
      [=](kv_CoreEntity& entity) { return entity.EType() == EntityType::PORTAL && entity.CID() == row; });
  if (portals.empty()) fail("there is no such portal here: " + std::string(kind), where);
  const kv_Vector3D place = portals.front()->CurPos();
  // A condition that also acts: each time until asks, it takes one more step, unless loading or
  // locked input forbids it. Arrival is asked again after the step, which may have led through the
  // portal.
  const auto comeCloser = [&] {
    if (!qd_LoadingBarHelper::NowLoading() && !client().IsLock_Input() && !hasArrived()) walkTowards(place, where);
    return hasArrived();
  };
  until(comeCloser, 60000, where);
}

kv_Point CityRobot::onScreen(const kv_Vector3D& onMap) {
  const Step_CoreRunning& town = *Step_CoreRunning::running();
  const double scale = town.SceneScale();
  return qd_PointHelper::ScaleTo(*town.World()->ConvLogicToScreen(onMap), scale, scale);
}

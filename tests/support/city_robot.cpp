/*
 * Drives the town scene of a running client as a player would: it taps, then polls with until()
 * until the scene shows the result or the patience runs out. Each method looks up the running
 * Step_MetroPolis anew, because a tap may replace it.
 */
#include "support/city_robot.h"

#include "game/battle/players/metropolis/metro_user.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/town/step_metropolis.h"
#include "support/second_client.h"
#include "world/entities/entity_factory.h"
#include "world/maps/world.h"

void CityRobot::goToCity(Where where) {
  tapNavi(NaviNodeId::HOME_TO_CITY, where);
  awaitSector(0, where);
}

void CityRobot::awaitSector(int sector, Where where) {
  const auto hasArrived = [&] {
    const Step_MetroPolis* const city = Step_MetroPolis::running();
    // The sector number may be right before the map can be used, so the load and the input lock
    // must be over too.
    return city && city->DoingSectorIndex() == sector && city->World() && !qd_LoadingBarHelper::NowLoading() &&
           !client().IsLock_Input();
  };
  until(hasArrived, SecondClient::PATIENCE_MS, where);
}

kv_Ref<Metro_User> CityRobot::userCalled(std::string_view name) {
  const Step_MetroPolis* const city = Step_MetroPolis::running();
  if (!city || !city->EntityFactory()) return nullptr;
  const auto found = city->EntityFactory()->Find_All([&](kv_CoreEntity& entity) {
    const auto* const user = dynamic_cast<Metro_User*>(&entity);
    return user && user->Name() == name;
  });
  // Null means that nobody has this name, which awaitUser() needs to see someone leave.
  return found.empty() ? nullptr : kv_Ref(dynamic_cast<Metro_User*>(found.front().get()));
}

void CityRobot::awaitUser(std::string_view name, bool isThere, Where where) {
  until([&] { return bool(userCalled(name)) == isThere; }, SecondClient::PATIENCE_MS, where);
}

void CityRobot::tapUser(std::string_view name) {
  // The user must be on the map, so await him first.
  const kv_Point feet = onScreen(userCalled(name)->CurPos());
  // Feet at 300,400 give a tap at 300,360.
  tapAt({feet.x, feet.y - 40});
}

kv_Point CityRobot::onScreen(const kv_Vector3D& onMap) {
  const Step_MetroPolis& city = *Step_MetroPolis::running();
  const double scale = city.SceneScale();
  return qd_PointHelper::ScaleTo(*city.World()->ConvLogicToScreen(onMap), scale, scale);
}

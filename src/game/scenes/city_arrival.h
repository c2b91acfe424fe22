#pragma once

#include <functional>

// The server tells of the city's users as soon as it has let the player in, which may be before it says so. From the
// request until the city stands, that waits here, and is then heard in its order.
namespace CityArrival {

void reserve(std::function<void()> work);  // for the next arrival, ahead of the way there; lost without an answer, too
void begin();
void end(bool hasArrived);  // else only whoever is still at home hears it: the chat is there, too
bool isUnderWay();
void keep(std::function<void()> notice);

// For a hook's first line: if (CityArrival::defer(Recv_MOVE_NOTIFY, notice)) return;
template <class Notice>
bool defer(void (*hook)(const Notice&), const Notice& notice) {
  if (isUnderWay()) return keep([hook, notice] { hook(notice); }), true;
  return false;
}

}  // namespace CityArrival

#pragma once

// What the events that the server has announced change in the towns. Whoever shows it calls its Refresh when the model
// says that they have changed.
namespace GameEventHelper {

void Refresh_GameEventNpc();  // who visits the home town, and the emergency marks; nothing outside of it
void Refresh_MultiBanner();

}  // namespace GameEventHelper

#pragma once

// What the events that the server has announced change in the towns. Whoever shows it calls its Refresh when the model
// says that they have changed.
namespace GameEventHelper {

// Nothing outside of the home town.
void Refresh_GameEventNpc();  // who visits it, and the emergency marks
void Refresh_Emergencies();   // the marks of urgent missions in its menu

void Refresh_MultiBanner();

}  // namespace GameEventHelper

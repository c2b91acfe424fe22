#pragma once

// What awaits the player who comes home. Whatever is missing for it is left out.
namespace TownArrival {

void sendRequests();       // for the presents, the player's fish and the lotteries
void Popup_FriendPoint();  // the friend points that have come since the last visit
void showLoginBonus();     // of the day's first login
void showNoticePage();     // once in a run, when the loading screen clears
void hintAtMetropolis();   // for the guides, once its button can be pressed

}  // namespace TownArrival

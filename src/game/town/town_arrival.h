#pragma once

// What awaits the player who comes home. Whatever is missing for it is left out.
namespace TownArrival {

void sendRequests();       // for the presents, the player's fish and the lotteries
void repeatRequests();     // all that a town asks for: the answers may have been lost with the connection
void Popup_FriendPoint();  // the friend points that have come since the last visit
void showLoginBonus();     // of the day's first login
void showNoticePage();     // once in a run, when the loading screen clears
void hintAtMetropolis();   // for the guides, once its button can be pressed

}  // namespace TownArrival

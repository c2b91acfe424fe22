// The community and its social service.
#include "app/screen_tour/screen_tour.h"
#include "game/social/chat_screen.h"
#include "game/social/net_cafe_helper.h"

// Fills the social service first, so that the screens have a friend, a talk and an exchange to
// show. Point's help and log are opened while it is still open, so it is left after them and the
// menu last.
void ScreenTour::tourCommunity() {
  SocialService::User &ann = social->userOf("ann"), &hazel = social->userOf("hazel");
  // Friendship is entered on both sides, under the other's id.
  ann.friends[hazel.id] = hazel.friends[ann.id] = 1;
  social->say(hazel, ann, "Are you coming to the harbour tonight?");
  social->say(ann, hazel, "As soon as the bread is out of the oven!");
  ann.exchanges = {{{"item_id", 1}, {"point", 50}, {"amount", 5000}, {"created_at", SocialService::now()}}};
  enterCommunity(*this);
  see(Id::DunnetMenu);
  constexpr int ASKS_AFTER_MS = 600;  // the service for what the screen shows
  for (const Id part : {Id::DunTomo, Id::DunTalk, Id::DunRanking, Id::DunTrophy}) {
    navigation().OnUI_DunnetMenu();  // from some of them the key leads home
    wake(part);
    // Gives the screen time to ask the service before it is visited.
    wait(ASKS_AFTER_MS);
    visit(part, part == Id::DunRanking ? "btn_close" : "");
  }
  // The last chat id matches the two messages said above.
  DunTalkChat_UI::open({.idType = 1, .uniqueId = hazel.id, .nickname = hazel.nickname, .lastChatId = 2});
  visit(Id::DunTalkChat);
  wake(Id::DunPoint);
  wait(ASKS_AFTER_MS);
  see(Id::DunPoint);
  wake(Id::DunPoint_Help), visit(Id::DunPoint_Help);
  wake(Id::DunPoint_Log), visit(Id::DunPoint_Log);
  leave(Id::DunPoint);
  leave(Id::DunnetMenu);
  // The net cafe state must hold before its popup is called up.
  until([] { return NetCafeHelper::IsNetCafe(); });
  wake(Id::NetCafePop);
  navigation().OnUI_NetCafePointPopup();
  visit(Id::NetCafePop);
}

/*
 * Sends the five requests of growth through the same troubles: a refusal, an answer after the page
 * was left, one after it was opened again, a lost connection before and after the request, and at
 * last a success. A table gives for each request its page, the screen that a success opens, and
 * how to prepare, spoil and refuse it. After a trouble, expectAllWell() compares the client with
 * the server and checks that the page takes input. A separate test changes the client's fellows
 * alone, to see that a page gives up a target that can't grow further.
 */
#include "game/growth/breakthrough/breakthrough_screen.h"
#include "game/growth/dragon/dragon_farm_screen.h"
#include "game/growth/fellow_growth_screen.h"
#include "game/growth/grind/grind_screen.h"
#include "game/growth/growth_stage.h"
#include "game/growth/material_tile.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/menu/hud_item.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "rules/fellow_growth.h"
#include "server/game/refusals.h"
#include "support/journeys/control_dump.h"

// Whatever becomes of a request of growth, the player has afterwards what the server says, and the screen works.
namespace {

// Declared ahead because Request takes the fixture in a function pointer, while the fixture itself
// is parameterised with Request.
struct GrowthRequests;

struct Request {
  const char* name;
  UIFileCID screen, shows;           // what a success opens
  void (*prepare)(GrowthRequests&);  // an open screen, until its button is all that is missing
  SampleServer::Fault& (*next)(SampleServer&);
  void (*refuse)(SampleServer::Fault&);
};

// Ties the types of a request and its answer to a row. The lambdas capture nothing, so they turn
// into the plain function pointers of Request.
template <class Req, class Res>
constexpr Request request(const char* name, int screen, int shows, void (*prepare)(GrowthRequests&)) {
  return {name,
          screen,
          shows,
          prepare,
          [](SampleServer& server) -> SampleServer::Fault& { return server.next<Req>(); },
          [](SampleServer::Fault& fault) { fault.refuse<Res>(TOO_LITTLE_BREM); }};
}

// Only phones connect again by themselves.
struct GrowthRequests : GrowthStage, testing::WithParamInterface<Request> {
  GrowthRequests() : GrowthStage({.phone = true}) {}

  const Request& request = GetParam();

  // Opens the page if needed, prepares it and confirms. It returns without waiting for the answer,
  // so a fault has to be set with next() before the call.
  void send() {
    if (!robot.isOpen(request.screen)) robot.open(request.screen);
    robot.wait(300);
    request.prepare(*this);
    robot.tap(request.screen, "btn_confirm");
    answerYes();
  }
  void leave() {
    robot.tapHud(HudItemId::BACK);
    robot.until([&] { return !robot.isOpen(request.screen); });
  }
  void awaitReturn() {
    // The server's log has to show the end of loading first. Waiting just for the restoring to be
    // over could succeed before it has even begun.
    robot.until([&] { return robot.server.log().find("LOADING_COMPLETE_RES") != std::string::npos; }, 20000);
    robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 20000);
    robot.wait(300);
  }
  // The fellows that a step takes, and the screen that takes input.
  void expectAllWell(const std::string& after) {
    EXPECT_EQ(known(), stored()) << after;
    // A page locks its input while it waits for an answer. One that stayed locked would look right
    // and yet be useless.
    if (robot.isOpen(request.screen)) EXPECT_TRUE(robot.control({request.screen, ""}).inputchildren) << after;
  }
  SampleServer::Fault& next() { return request.next(robot.server); }
};

template <int SCREEN>  // reinforcing or combining
void prepareTeaching(GrowthRequests& stage) {
  // The page is reached through two interfaces: one takes the fellow who learns, the other the two
  // who are used up.
  kv_OpenScreen<FellowGrowthScreen>(SCREEN)->InputTargetFellow(GrowthStage::fellow(stage.spare()));
  kv_OpenScreen<MaterialReceiver>(SCREEN)->SetConsumeFellow(GrowthStage::slots({stage.spare(), stage.spare()}));
}

int grownUpSpare(GrowthRequests& stage, int level) {
  const int number = stage.spare();
  // The client's copy and the server's are changed alike. Otherwise the page and the server would
  // judge the fellow differently, and known() would differ from stored() without any request.
  for (CFellowData* const fellow :
       {kv_UserDB::FellowModel().GetFellowData(GrowthStage::FIRST + std::uint32_t(number)), stage.stored(number)})
    fellow->m_sLevel = level, fellow->m_sClassLevel = 3;
  return number;
}

void prepareBreakthrough(GrowthRequests& stage) {
  auto& screen = *kv_OpenScreen<Breakthrough_UI>(UIFileCID::Breakthrough);
  screen.InputTargetFellow(GrowthStage::fellow(grownUpSpare(stage, 15)));
}

// Who can still learn is no food.
void prepareFeeding(GrowthRequests& stage) {
  auto& screen = *kv_OpenScreen<DragonFarm_UI>(UIFileCID::DragonFarm);
  screen.SetConsumeFellow(GrowthStage::slots({grownUpSpare(stage, 20)}));
}

// Nothing is asked before beginners go.
void prepareGrinding(GrowthRequests& stage) {
  auto& screen = *kv_OpenScreen<FellowGrind_UI>(UIFileCID::FellowGrind);
  screen.SelectGrindFellow(GrowthStage::slots({grownUpSpare(stage, 2)}));
}

const Request REQUESTS[] = {
    request<CPacket_FELLOW_CLASS_UPGRADE_REQ, CPacket_FELLOW_CLASS_UPGRADE_RES>(
        "Breakthrough", UIFileCID::Breakthrough, UIFileCID::Breakthrough_Cut, prepareBreakthrough),
    request<CPacket_FELLOW_BASE_LEVEL_UP_REQ, CPacket_FELLOW_BASE_LEVEL_UP_RES>(
        "Combine", UIFileCID::Combine, UIFileCID::Combine_Cut, prepareTeaching<UIFileCID::Combine>),
    request<CPacket_DRAGON_LEVEL_UP_REQ, CPacket_DRAGON_LEVEL_UP_RES>("Feed", UIFileCID::DragonFarm,
                                                                      UIFileCID::DragonFarm_Cut, prepareFeeding),
    request<CPacket_FELLOW_GRIND_REQ, CPacket_FELLOW_GRIND_RES>("Grind", UIFileCID::FellowGrind,
                                                                UIFileCID::FellowGrindComplete, prepareGrinding),
    request<CPacket_FELLOW_CLASS_LEVEL_UP_REQ, CPacket_FELLOW_CLASS_LEVEL_UP_RES>(
        "Reinforce", UIFileCID::Reinforce, UIFileCID::Reinforce_Cut, prepareTeaching<UIFileCID::Reinforce>),
};

TEST_P(GrowthRequests, LeaveTheClientWithWhatTheServerSays) {
  // Set before send(), since it is the next request that gets refused.
  request.refuse(next());
  send();
  robot.until([&] { return robot.sees("You do not have enough coins."); });
  robot.tap("OK");
  robot.wait(300);
  expectAllWell("a refusal");
  EXPECT_FALSE(robot.isOpen(request.shows));

  next().delay(1500);
  send();
  leave();
  // 2500 ms outlast the delay of 1500, so the answer has come while the page was closed.
  robot.wait(2500);
  expectAllWell("leaving the screen");
  EXPECT_FALSE(robot.isOpen(request.shows));

  next().delay(3000);
  send();
  leave();
  robot.open(request.screen);
  // This answer needs 3000 ms and finds the page open again, though it is no longer the visit that
  // asked. The numbers must change, but no show may begin.
  robot.wait(4000);
  expectAllWell("coming back before the answer");
  EXPECT_FALSE(robot.isOpen(request.shows));
  const auto shown = [&] { return dump(robot.control({request.screen, ""})); };
  const std::string then = shown();
  leave();
  // A page opened afresh shows the current numbers, so the one that was open during the answer has
  // to look just the same.
  robot.open(request.screen);
  EXPECT_EQ(then, shown()) << "the page has the old numbers";

  // No request is under way this time. The choice made on the page must survive the new
  // connection.
  request.prepare(*this);
  const std::string ready = shown();
  robot.server.log();
  robot.server.dropAll();
  awaitReturn();
  EXPECT_EQ(shown(), ready) << "the page lacks something after a lost connection";

  // Now the connection goes with a request under way, and the client has to learn the outcome by
  // connecting again.
  next().dropAfter();
  send();
  awaitReturn();
  expectAllWell("a lost connection");

  // After all these troubles an ordinary request must still go through.
  send();
  robot.until([&] { return robot.isOpen(request.shows); });
  expectAllWell("a success");
}

// By an answer that was lost with its connection.
TEST_F(GrowthStage, WhoHasReachedTheLimitIsNoLongerChosen) {
  for (const UIFileCID page : {UIFileCID::Reinforce, UIFileCID::Combine, UIFileCID::Breakthrough}) {
    robot.open(page);
    auto& screen = *kv_OpenScreen<FellowGrowthScreen>(page);
    const int number = spare();
    screen.InputTargetFellow(fellow(number));
    EXPECT_TRUE(screen.TargetFellow());
    CFellowData grown = GetFellowNewAfter(*fellow(number), GetFellowMaxPromotion(fellow(number)));
    // The grown copy gets the number of the chosen fellow, so that removing and adding it replaces
    // that one in the client's model. The server's account stays as it is.
    grown.m_FellowUID = FIRST + std::uint32_t(number);
    grown.m_sLevel = grown.m_sClassLevel = 99;
    kv_UserDB::FellowModel().DeleteFellowData(grown);
    kv_UserDB::FellowModel().AddFellowData(grown);
    robot.wait(100);
    // Nobody touched the page in between: it has to notice the change of the model by itself and
    // drop its target.
    EXPECT_FALSE(screen.TargetFellow()) << int(page);
    robot.goToRoot();
  }
}

// The rows' names become part of the test names, so they must be unique and consist of letters,
// digits or underscores.
INSTANTIATE_TEST_SUITE_P(Of, GrowthRequests, testing::ValuesIn(REQUESTS),
                         [](const auto& request) { return std::string(request.param.name); });

}  // namespace

/*
 * Opens web pages over the game, most of them from a local server, and works them by taps, the
 * back key and the buttons of their frame. A page can be shown at once or loaded unseen for later,
 * and it reports its end and its closing by callbacks. Pages the client builds itself may send it
 * requests through the address they go to, which WebBridge::read takes apart; a page fetched from
 * a server may not. The last tests check that reading and the choice of an address by channel.
 */
#include "base/capabilities_helper.h"
#include "data/constants/const_vars.h"
#include "game/options/campagin_code_helper.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/web/channeling_helper.h"
#include "game/scenes/web/web_bridge.h"
#include "platform/loop.h"
#include "platform/trace.h"
#include "support/journeys/web_view_hand.h"

namespace {

using namespace WebViewHelper;

constexpr const char* INSISTS = "To play, please agree to the terms of use.";
// Kept outside the fixture because the lambda that fills it captures nothing.
std::string traces;

// A page whose upper left is one large link.
std::string linkTo(const std::string& address) {
  return "<a style='display:block;height:150px' href='" + address + "'>Read on</a><p>Be kind to the wolves.</p>";
}

struct WebScene : testing::Test {
  explicit WebScene(const RigOptions& options = {.width = 568, .height = 320}) : robot(options) {
    robot.start();
    // The first page leads to the second and the second to the bridge's address, so two taps end
    // in an attempt to hand over a code.
    serve("/first", linkTo("/second"));
    serve("/second", linkTo("http://bridge.localhost/?parameter_code=stolen"));
    // Drops what the start has written, so a test searches only the lines it has caused itself.
    traces.clear();
    platform::setTrace([](std::string_view line) { traces.append(line) += '\n'; });
  }
  // The hook would otherwise stay in place after the test and go on filling the string.
  ~WebScene() override { platform::setTrace(nullptr); }

  void serve(const std::string& path, const std::string& html) {
    // The html is captured by value because the reply is made only when a request comes, long
    // after this call has returned.
    robot.rig().web().on(path, [html](const WebServer::Request&) { return WebServer::Reply{.body = html}; });
  }
  std::string url(const std::string& path) { return robot.rig().web().address() + path; }
  kv_Call<> note(const char* word) {
    return [this, word] { calls += word; };
  }
  // The point lies at the upper left, where these pages have their link or button. The waits give
  // the page time to load before the tap and to follow it afterwards.
  void tapPage() { robot.wait(200), robot.tapAt({60, 150}), robot.wait(200); }
  bool traced(const char* line) { return traces.find(line) != std::string::npos; }

  std::string calls;
  Robot robot;
};

TEST_F(WebScene, TheBackKeyWalksTheHistoryAndAFetchedPageCannotUseTheBridge) {
  LoadUrlViewWebPage(url("/first?key=secret"), note("end "), 0, "News", true, note("close"));
  // A question mark and a number beginning with 0. are appended even to an address that already
  // has a query.
  EXPECT_NE(StepWebView()->GetUrl().find("?key=secret?0."), std::string::npos);
  tapPage(), tapPage();
  EXPECT_TRUE(traced("[ WebView ] LoadURL"));
  // The trace tells of the load but must not carry the query with its key.
  EXPECT_FALSE(traced("secret"));
  EXPECT_TRUE(IsOpenWebView());
  // The second tap led nowhere, so there is one step of history: the first back key returns to the
  // first page, the next closes the view. The end is then reported before the closing.
  robot.back();
  robot.wait(200);
  EXPECT_TRUE(IsOpenWebView());
  robot.back();
  EXPECT_FALSE(IsOpenWebView());
  EXPECT_EQ(calls, "end close");
}

TEST_F(WebScene, APageLoadedUnseenOutlivesAChangeOfPlaceAndGivesWayToTheNext) {
  CachingUrl(url("/first"), note("end "), 0, "News", false, note("close "));
  robot.wait(100);
  EXPECT_TRUE(IsOpenWebView() && !showsWebView());
  robot.client().DestoryResourceAll();
  // The page loaded before is shown instead of this address, so its title stands and the callback
  // given here is never called.
  OpenUrlWebView("/first", note("unused "));
  EXPECT_TRUE(showsWebView());
  EXPECT_EQ(StepWebView()->frame()->title(), "News");

  // Opening this page ends the unseen one, which reports its end and its closing.
  OpenUrlWebView(url("/second"), note("agreed "), Step_WebView::USEAGREEMENTCHECK_MODE, "", false, [this] {
    LoadUrlViewWebPage(url("/first"), note("never"));  // still open when the client ends
  });
  // The terms close without being agreed to, and their close callback opens the next page, so a
  // view is still there right afterwards.
  CloseWebView();
  EXPECT_TRUE(showsWebView());
  robot.end();
  EXPECT_EQ(calls, "end close ");
}

TEST_F(WebScene, AFailedPageStepsAsideForItsPopupAndLendsItsTitleOnce) {
  // A file address fails to load. The view hides while the popup tells of it and returns after OK.
  LoadUrlViewWebPage("file:///etc/passwd", nullptr, 0, "Lost");
  robot.until([this] { return robot.sees("OK"); });
  robot.tap("OK");
  robot.until(showsWebView);
  // The title of the failed page is used for one more load, although that asks for "News"; the
  // second load gets its own.
  for (const char* shown : {"Lost", "News"}) {
    LoadUrlViewWebPage(url("/first"), nullptr, 0, "News");
    EXPECT_EQ(StepWebView()->frame()->title(), shown);
  }

  CachingUrl("file:///etc/passwd", nullptr, 0, "Unseen");
  robot.until([this] { return robot.sees("OK"); });
  // The unseen page's popup is still open, so this view has to stay hidden until OK is pressed.
  OpenUrlWebView("file:///etc/passwd", nullptr);
  robot.wait(100);
  EXPECT_FALSE(showsWebView());
  robot.tap("OK");
  robot.until(showsWebView);
}

TEST_F(WebScene, TheClientsOwnPagesChooseACampaignGoBackAndHandInACode) {
  // Builds a page whose button runs the given script and whose field named code already holds ABC.
  const auto page = [](const std::string& script) {
    return "<body style='margin:0'><button style='width:200px;height:100px' onclick='Go()'>Go</button>"
           "<input type='text' name='code' value='ABC'><SCRIPT>function Go(){" +
           script + "}</SCRIPT></body>";
  };
  CampaginCodeHelper::SetCampaginListWebView(kv_List<CCampaignData>(12, {.m_unCampaignDBID = 34}));
  CampaginCodeHelper::CURRENTWEBVIEWCAMPAGINLIST = page("window.location.href ='parameter=campaginlist_12';");
  CampaginCodeHelper::SetCampaginContentsInfo(page("window.location.href ='parameter=back';"));
  // The first tap goes back from the contents to the list; the second asks the list for campaign
  // 12, whose entry carries 34.
  tapPage(), tapPage();
  EXPECT_EQ(CampaginCodeHelper::CurrentCampaginCodeDBID(), 34);
  EXPECT_TRUE(showsWebView());

  CampaginCodeHelper::SetCampaginContentsInfo(
      page("window.location.href = 'parameter_code=' + document.getElementsByName('code')[0].value;"));
  robot.wait(200);
  robot.picture("code");
  std::string asked;
  robot.rig().web().on("/api/campaign_code/check", [&](const WebServer::Request& request) {
    return asked = request.body, WebServer::Reply{.body = R"({"code": "006"})"};
  });
  tapPage();
  // The view closes as soon as the code is handed in, before the server's answer brings up its
  // popup.
  EXPECT_FALSE(IsOpenWebView());
  robot.until([&] { return robot.sees("OK"); });
  // Joins the 34 chosen on the list with the text of the page's field.
  EXPECT_EQ(asked, "id=34&code=ABC");
  robot.tap("OK");
}

TEST_F(WebScene, ABannedPlayerMayReadTheInquiryPageBeforeTheGameEnds) {
  // The address is shared by the whole program, so it is pointed at the local server here and put
  // back at the end.
  const std::string before = std::exchange(kv_ConstVars::WEBURL_QAVM_INQUIRY, url("/first"));
  PopupHelper::OpenPopup_CancelButtonBindWebView("This account is closed.", BBS, true);
  robot.wait(300);
  robot.picture("ban");
  robot.tap("Contact us");
  EXPECT_EQ(StepWebView()->GetUrl(), url("/first"));
  // Going to the page only puts the end off: the game exits once the page is closed, because the
  // popup was opened with true.
  EXPECT_FALSE(platform::isExiting());
  tapInWebView(robot, "btn_close");
  EXPECT_TRUE(platform::isExiting());
  kv_ConstVars::WEBURL_QAVM_INQUIRY = before;
}

// Repeats its test for each window size; the size has to reach the base class's constructor, since
// the robot is built there.
struct WebSceneInAWindow : WebScene, testing::WithParamInterface<std::pair<int, int>> {
  WebSceneInAWindow() : WebScene({.width = GetParam().first, .height = GetParam().second}) {}
};

TEST_P(WebSceneInAWindow, TheTermsStayUntilTheyAreAgreedToAndOtherPagesCloseByTheirButton) {
  LoadUrlViewWebPage(url("/first"), note("agreed "), Step_WebView::USEAGREEMENTCHECK_MODE, "Terms of use", false,
                     note("close "));
  // Neither this button nor cancel nor the back key gets rid of the terms. The last two only bring
  // up the popup that insists, and no callback runs before the confirm button.
  tapInWebView(robot, "btn_close");
  robot.picture("terms");
  tapInWebView(robot, "btn_cancel");
  robot.until([this] { return robot.sees(INSISTS) && !showsWebView(); });
  robot.tap("OK");
  robot.until(showsWebView);
  robot.back();
  robot.until([this] { return robot.sees(INSISTS); });
  robot.back();
  EXPECT_EQ(calls, "");
  tapInWebView(robot, "btn_confirm");
  EXPECT_EQ(calls, "agreed close ");

  LoadUrlViewWebPage(url("/first"), note("read"), 0, "News");
  // An ordinary page is not closed by this button, so its callback comes only with the next one.
  tapInWebView(robot, "btn_confirm");
  robot.picture("page");
  tapInWebView(robot, "btn_close");
  EXPECT_EQ(calls, "agreed close read");
}

// The shapes run from 4:3 to more than twice as wide as high, and the buttons have to be within
// reach in each.
INSTANTIATE_TEST_SUITE_P(Shapes, WebSceneInAWindow,
                         testing::Values(std::pair(1136, 640), std::pair(640, 480), std::pair(700, 320)));

TEST(WebBridge, ReadsWhatALocationAsksFor) {
  // Here 1a is read as 10, neither as 1 nor as a hexadecimal 26. In the next line the number ends
  // at the underscore.
  EXPECT_EQ(WebBridge::read("?parameter=campaginlist_1a").campaign, 10);
  EXPECT_EQ(WebBridge::read("?parameter%3Dcampaginlist_7_9").campaign, 7);
  // Twenty nines do not fit into 64 bits, yet a campaign must still be reported; which one is left
  // open.
  EXPECT_TRUE(WebBridge::read("?parameter=campaginlist_99999999999999999999").campaign);
  // The word has to match as a whole: "backwards" begins with "back" but does not count as it.
  EXPECT_FALSE(WebBridge::read("?parameter=backwards").goesBack);
  // An escape is turned into its character, %20 into a blank, while a percent sign without digits
  // is kept as it stands.
  EXPECT_EQ(WebBridge::read("parameter_code=A%20B%").code, "A B%");
}

TEST(ChannelPages, AreThePortalsUntilTheOperatorHasSignedIn) {
  using namespace qd_ChannelingHelper;
  // Both shared addresses are swapped for words that are easy to tell apart, and restored in the
  // last line.
  const std::string portal = std::exchange(kv_ConstVars::WEBURL_QAVM_NOTICE_PYX, "portal");
  const std::string other = std::exchange(kv_ConstVars::WEBURL_QAVM_NOTICE_NUV, "operator");
  qd_CapabilitiesHelper::SetChannelType(3);
  EXPECT_EQ(GetUrlByCurChannel("NOTICE"), "operator");
  qd_CapabilitiesHelper::SetChannelType(2);
  EXPECT_EQ(GetUrlByCurChannel("NOTICE"), "portal");
  // Channel 1 has no page, and the name must be in capitals, so both calls give an empty string.
  EXPECT_EQ(GetUrlByChannel(1, "NOTICE") + GetUrlByChannel(3, "notice"), "");
  kv_ConstVars::WEBURL_QAVM_NOTICE_PYX = portal, kv_ConstVars::WEBURL_QAVM_NOTICE_NUV = other;
}

}  // namespace

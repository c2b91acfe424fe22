/*
 * Runs the web view on a stage that is drawn off screen, with a local server as the web. Pages
 * come from loadUrl() or loadText(), clicks and keys go through the real input, and a listener
 * turns the view's events into words in a log. events() waits until no work is left and then takes
 * that log, so each expectation covers one step. In the log, ">" marks a change of location that
 * the view asks about, and "text>" one that comes from a page given as text.
 */
#include "platform/web/web_view.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/display/edit_field.h"
#include "platform/gpu/gpu.h"
#include "platform/gpu/overlay.h"
#include "platform/input/input.h"
#include "platform/real_work.h"
#include "platform/web/page.h"
#include "platform/web/page_limits.h"
#include "platform/web/page_view.h"
#include "server/http_server.h"
#include "support/stages/offscreen.h"

namespace {

using namespace platform;

constexpr std::uint32_t BLACK = 0xFF000000, WHITE = 0xFFFFFFFF, ORANGE = 0xFFFF8000, CREAM = 0xFFFFF8E0;
// In the window of 640 by 480 this leaves 10 pixels free at the left, the right and the bottom and
// 40 at the top, where tests check that nothing is drawn.
constexpr Area AREA{10, 40, 620, 430};

std::string times(int count, const std::string& text) {
  std::string all;
  while (count-- > 0) all += text;
  return all;
}

// A small site made for failures: redirects that lead on, in a circle, to the disk or to the
// bridge, a body cut short, one of 2 MiB, and a style sheet that imports itself. Any other path
// gives 404.
HttpServer::Reply reply(const HttpServer::Request& request) {
  const auto to = [](const char* place) { return HttpServer::Reply{.status = 302, .headers = {{"Location", place}}}; };
  const std::string& path = request.target;
  if (path == "/a/first") return {.body = "<h1 id=first>First</h1><a href='../moved'>On</a>"};
  if (path == "/moved") return to("/moved-again");
  if (path == "/moved-again") return to("/second");
  if (path == "/second") return {.body = "<h1 id=second>Second</h1>"};
  if (path == "/around") return to("/around");
  if (path == "/to-disk") return to("file:///etc/hostname");
  if (path == "/to-bridge") return to("http://bridge.localhost/?parameter=back");
  if (path == "/cut") return {.body = "cut in the middle", .end = HttpServer::Reply::Cut};
  if (path == "/huge") return {.body = std::string(2 << 20, 'x')};
  if (path == "/look.css") return {.body = "@import url(look.css); @import url(more/colors.css); h1 { color: #a33 }"};
  if (path == "/more/colors.css") return {.body = "body { background-color: #fff8e0 }"};
  if (path == "/old.png") return to("/new.png");
  if (path == "/new.png") {
    const auto file = encodePng(kv_Make<Bitmap>(120, 60, true, ORANGE)->pixels());
    return {.body = {file.begin(), file.end()}};
  }
  if (path == "/vast.png") {
    // One pixel wider than 4096. The test of the long page expects that this picture isn't shown.
    const auto file = encodePng(kv_Make<Bitmap>(4097, 1024)->pixels());
    return {.body = {file.begin(), file.end()}};
  }
  if (path == "/scripted")
    return {.body =
                "<script>location.href = '/second'</script><input name=code>"
                "<button onclick=\"location.href = '/second'\">Go</button>"};
  return {.status = 404};
}

// Writes each event as a word with a blank after it, and plays the client that may refuse a change
// of location or act in the middle of one.
struct Listener : kv_IBase {
  void changing(WebView::LocationChange* change) {
    std::string location = change->location;
    // Without the server's address the expected words are the same wherever it listens.
    if (location.starts_with(server)) location.erase(0, server.size());
    log += (change->isFromText ? "text>" : ">") + location + ' ';
    // A location equal to `refused` is cancelled. The default "none" matches no location in these
    // tests.
    change->cancelled = location == refused;
    // This comes last, as the function may dispose the view or load another page, and the log and
    // the answer must be settled by then.
    onChanging();
  }
  void complete() { log += "complete "; }
  void failed(const std::string& reason) { log += reason.empty() ? "silent " : "error "; }

  std::string server, refused = "none", log;
  kv_Call<> onChanging;
};

// Each test gets a server, stage and view of its own. The stage needs the layer, and the input
// needs the stage, so the order of the members matters.
struct Web : testing::Test {
  Web() {
    listener->server = server.address();
    view->add<&Listener::changing>(WebView::LOCATION_CHANGING, listener.get());
    view->add<&Listener::complete>(WebView::COMPLETE, listener.get());
    view->add<&Listener::failed>(WebView::LOAD_ERROR, listener.get());
    view->setArea(AREA);
    view->attach(*stage);
  }
  ~Web() override { layer->dispose(); }

  // What was told until all has come to rest.
  std::string events() {
    EXPECT_TRUE(turnsUntil([] { return !RealWork::isUnderWay(); }));
    // Taking the log also empties it, so an event that a test doesn't ask for turns up in its next
    // expectation.
    return std::exchange(listener->log, {});
  }
  std::string open(const std::string& path) { return view->loadUrl(server.address() + path), events(); }
  std::string write(const std::string& html) { return view->loadText(html), events(); }
  // Lists all requests since the test began, in order, which shows what was really fetched and not
  // just asked about.
  std::string fetched() const {
    std::string paths;
    for (const auto& request : server.requests()) paths += request.target + ' ';
    return paths;
  }

  // Needs an attached view whose page is the stage's first child; otherwise at() or the cast
  // throws and the test fails.
  web::PageView& shown() const { return dynamic_cast<web::PageView&>(*stage->children().at(0)); }
  bool shows(const std::string& selector) const { return shown().boxOf(selector).has_value(); }
  std::string click(const std::string& selector) {
    // A selector that matches nothing makes value() throw, so a click can't silently miss.
    const Box box = shown().boxOf(selector).value();
    input.press(MouseButton::Left, box.x + box.width / 2, box.y + box.height / 2);
    input.release(MouseButton::Left, box.x + box.width / 2, box.y + box.height / 2);
    return events();
  }

  // For tests that need the page to survive being drawn but don't look at the result.
  void paint() const {
    Overlay unseen;
    layer->askOverlay(unseen);
  }
  // Also as pictures/Web/NAME.png in the build folder.
  kv_Ref<Bitmap> shot(const std::string& name) {
    // The layer's context isn't there from the start and may be disposed, so frames are run until
    // there is one to read.
    turnsUntil([this] { return stage->frame(), layer->context() && !layer->context()->isDisposed(); });
    const auto picture = layer->context()->readWindow();
    // Goes from the program's file to its folder and then one up: build/tests/all gives
    // build/pictures/Web.
    const auto folder = std::filesystem::canonical("/proc/self/exe").parent_path().parent_path() / "pictures/Web";
    std::filesystem::create_directories(folder);
    const auto file = encodePng(picture->pixels());
    std::ofstream(folder / (name + ".png")) << std::string(file.begin(), file.end());
    return picture;
  }

  const HttpServer server{reply};
  kv_Ref<GpuLayer> layer = kv_Make<GpuLayer>(offscreenWindow(640, 480));
  kv_Ref<Stage> stage = kv_Make<Stage>(640, 480, layer);
  Input input{stage};
  kv_Ref<WebView> view = makeWebView();
  kv_Ref<Listener> listener = kv_Make<Listener>();
};

TEST_F(Web, ARowOfTheCampaignListGivesItsIndex) {
  std::string rows, functions;
  // The click lands on the paragraph, but the handler sits on the box around it, so the event has
  // to rise to its parent. Each row calls a function of its own, so the location tells which row
  // was hit.
  for (const std::string n : {"1", "2", "3"}) {
    rows += "<div class=\"event_unit\" onClick='loadCampaginContents" + n + "()'><p id=row" + n +
            ">Tom &amp; Co</p></div>\n";
    functions += "function loadCampaginContents" + n +
                 "(){window.location.href ='http://bridge.localhost?parameter=campaginlist_" + n + "';}\n";
  }
  EXPECT_EQ(
      write("<html><body><div class=\"head\"></div>" + rows + "<SCRIPT>" + functions + "</SCRIPT>\n</body></html>"),
      "complete ");
  EXPECT_EQ(click("#row2"), "text>http://bridge.localhost?parameter=campaginlist_2 ");
  EXPECT_EQ(click("#row3"), "text>http://bridge.localhost?parameter=campaginlist_3 ");
  // Addresses of the bridge are only told to the listener. No page is loaded for them, so the
  // history doesn't grow.
  EXPECT_FALSE(view->canGoBack());
}

TEST_F(Web, TheCampaignPageGivesTheTypedCodeAndBack) {
  write(
      "<input type=\"text\" name=\"code\" maxlength=\"8\"><button type=\"button\" onclick='SendCode()' "
      "id=send>Send</button>"
      "<button class=\"back\" onclick=' BackPage()'name=\"back\">Back</button>"
      "<SCRIPT>function SendCode(){ window.location.href ='http://bridge.localhost?parameter_code=' + "
      "document.getElementsByName('code')[0].value;}"
      "function BackPage(){window.location.href ='http://bridge.localhost?parameter=back';}</SCRIPT>");
  click("input");
  input.text("A' <あ😀123");
  // The field takes 8 units of UTF-16, of which the emoji uses two: "A' <" makes 4, the kana 1,
  // the emoji 2 and "1" the last. The value arrives as typed, without percent signs.
  EXPECT_EQ(click("#send"), "text>http://bridge.localhost?parameter_code=A' <あ😀1 ");

  // The view is let go and disposed from within its own event, and must still return from there
  // and leave the stage empty.
  listener->onChanging = [this] { std::exchange(view, nullptr)->dispose(); };
  EXPECT_EQ(click(".back"), "text>http://bridge.localhost?parameter=back ");
  EXPECT_TRUE(stage->children().empty());
}

TEST_F(Web, LinksAndRedirectsAreAskedOneByOneAndHistoryLeadsBack) {
  // The page is loaded while the view is off the stage and must be there once it is attached
  // again.
  view->detach();
  EXPECT_EQ(open("/a/first"), "complete ");
  view->attach(*stage);
  listener->refused = "/moved-again";
  // The refusal comes before the request: /moved was fetched, /moved-again only asked about. The
  // first page stays and the history is unchanged.
  EXPECT_EQ(click("a"), ">/moved >/moved-again ");
  EXPECT_EQ(fetched(), "/a/first /moved ");
  EXPECT_FALSE(view->canGoBack());

  listener->refused = "none";
  // One click leads to three questions, as each redirect is asked about like a link.
  EXPECT_EQ(click("a"), ">/moved >/moved-again >/second complete ");
  EXPECT_TRUE(shows("#second"));
  view->historyBack();
  // Going back asks nothing, since the page was already allowed once.
  EXPECT_EQ(events(), "complete ");
  EXPECT_TRUE(shows("#first"));
  EXPECT_FALSE(view->canGoBack());

  // The listener loads another page while it is being asked. The new one wins, and the load that
  // was asked about ends without an event.
  listener->onChanging = [this] { view->loadText("<p id=other>Other"); };
  EXPECT_EQ(click("a"), ">/moved complete ");
  EXPECT_TRUE(shows("#other"));
}

TEST_F(Web, WhatCannotBeLoadedLeavesThePageAsItWas) {
  write("<p id=kept>Kept <a href='file:///etc/hostname'>file</a>");
  EXPECT_EQ(click("a"), "text>file:///etc/hostname error ");
  // The circle is given up after ten questions.
  EXPECT_EQ(open("/around"), times(10, ">/around ") + "error ");
  EXPECT_EQ(open("/to-disk"), ">file:///etc/hostname error ");
  // A redirect to the bridge is told to the listener, and then neither an error nor a completed
  // page follows.
  EXPECT_EQ(open("/to-bridge"), ">http://bridge.localhost/?parameter=back ");
  for (const char* path : {"/none", "/cut", "/huge"}) EXPECT_EQ(open(path), "error ") << path;
  // These addresses fail before the listener is asked, so no ">" appears.
  for (const char* url : {"", "/etc/hostname", "ftp://127.0.0.1/", "javascript:1", "data:text/html,x"})
    EXPECT_EQ((view->loadUrl(url), events()), "error ") << url;
  EXPECT_TRUE(shows("#kept"));

  // Any name under localhost would lead to the server.
  const std::string before = fetched(),
                    bridge = "http://BRIDGE.localhost" + server.address().substr(server.address().rfind(':'));
  // The name in capitals is still the bridge, even with the server's port. A request that did go
  // out would be seen in fetched().
  EXPECT_EQ((view->loadUrl(bridge + "/second"), events()), "");
  write("<img src='" + bridge + "/new.png'><link rel=stylesheet href='" + bridge + "/look.css'>");
  EXPECT_EQ(fetched(), before);
}

TEST_F(Web, AnAnswerThatComesTooLateIsDropped) {
  // A single turn starts the load without waiting for its answer, so the newer page overtakes it.
  view->loadUrl(server.address() + "/moved");
  turn(0);
  EXPECT_EQ(write("<p id=newer>Newer"), "complete ");
  EXPECT_TRUE(shows("#newer"));
  view->loadUrl(server.address() + "/moved");
  turn(0);
  // This lets go of the view while it loads. Its page must leave the stage, and the late answer
  // must raise no event.
  view = nullptr;
  EXPECT_EQ(events(), "");
  EXPECT_TRUE(stage->children().empty());
}

TEST_F(Web, FetchedPagesHaveNeitherScriptsNorFields) {
  // The script would have gone on to /second, so "complete" alone shows that it didn't run. Below,
  // the button's handler and the field must be just as lifeless.
  EXPECT_EQ(open("/scripted"), "complete ");
  EXPECT_EQ(click("button"), "");
  click("input");
  EXPECT_FALSE(stage->focus());
}

TEST_F(Web, BadScriptsHarmNothing) {
  // Each script runs twice, while the page loads and again on a click. Among them are endless
  // loops, one of which catches the error meant to stop it, endless recursion, a string that keeps
  // doubling and a pattern that takes exponential time.
  for (const std::string bad :
       {"throw new Error('no')", "not a script(", "document.write('x')", "for (;;) {}",
        "for (;;) try { for (;;) {} } catch (e) {}", "(function f() { f(); })()", "var s = 'x'; for (;;) s += s",
        "/(a+)+b/.test(Array(60).join('a'))", "throw {toString: function () { for (;;) {} }}"}) {
    EXPECT_EQ(
        write("<script>" + bad + "</script><button id=bad onclick=\"" + bad +
              "\">Bad</button>"
              "<a href=elsewhere onclick='return false'>Stay</a>"
              "<button id=good onclick=\"location.href = 'http://bridge.localhost?' + typeof Duktape\">Good</button>"),
        "complete ");
    EXPECT_EQ(click("#bad") + click("a"), "") << bad;
    // The page's other scripts must still work after the bad one, and the engine's own global
    // object must not be visible to them.
    EXPECT_EQ(click("#good"), "text>http://bridge.localhost?undefined ") << bad;
  }
}

TEST_F(Web, BrokenPagesAreShownOrRefused) {
  // Damage that a browser would tolerate must give a page, while nesting or length beyond the
  // limits must give an error. With 45 tables, each doubling the work, the layout would take some
  // 2^45 steps, so it has to be given up and not finished.
  const struct {
    std::string html, events;
  } cases[] = {
      {"", "complete "},
      {"<p><b>open <i>tags</p></b><table><td><li></div><a href='", "complete "},
      {std::string("\xFF\xC3(\0<\xE2\x82", 7), "complete "},
      {"<style>p { font-size: 0; border: 99999999px solid; width: -5px } }} @media {</style><p>x<img src=''>",
       "complete "},
      {"<table><tr><td colspan=2000000000 rowspan=-3>x</table><input style='width: 1e9px; font-size: 1e9px'>",
       "complete "},
      {"<style>* { display: table-row }</style><p>x<br><img><input>", "complete "},
      {"<style>*, *:before { display: table; content: attr( }</style><p>x<br><img><li>y", "complete "},
      {"<style>:lang({ display: table-cell } li:nth-child(0n+0), li:nth-child(, :not( { font:; color: rgb( "
       "}</style><li>x",
       "complete "},
      {"<p style='border-radius: /; background: url(; background-size:; font-family: \"'>x<a style='display: "
       "inline-text'>y",
       "complete "},
      {times(5000, "<div>"), "error "},
      {times(30000, "<br>"), "error "},
      {times(45, "<table><tr><td>a b "), "error "},         // each level doubles the work
      {"<table><math><th><mi><select></table>", "error "},  // fails an assertion of the parser
  };
  for (const auto& c : cases) {
    EXPECT_EQ(write(c.html), c.events) << c.html.substr(0, 60);
    // Some of these sizes and styles only matter once they are drawn.
    paint();
  }
}

TEST_F(Web, NoPageHoldsTheClientUp) {
  std::string attributes;
  for (int i = 0; i < 100000; ++i) attributes += " a" + std::to_string(i);
  // These pages are small to send but costly to handle. The third, for one, has 20001 selectors
  // with 9999 declarations each, about 200 million pairs.
  const std::string pages[] = {
      "<a" + attributes + ">x",
      "<style>" + times(12000, "a ") + "{ color: red }</style>x",
      "<style>" + times(20000, "a, ") + "a { " + times(9999, "b: c;") + "}</style>x",
      "<style>" + times(8000, "@media screen {") + "a { color: red }" + times(8000, "}") + "</style>x",
      "<style>x " + times(9, "li ~ ") + "li { color: red }</style><ul>" + times(2000, "<li>x"),
      "<style>*, *:before { content: 'x'; --a: var(--a); color: var(--a) }</style>x",
      times(8000, "<p style='float: left'>x"),
      "<ol start=2000000000 style='list-style: lower-roman'><li>x",  // takes its time to be drawn
  };
  // The limit is shared by the whole process. It is lowered so that the test ends soon, and put
  // back after the loop, which therefore uses EXPECT and not ASSERT.
  const double usual = std::exchange(web::PageLimits::longestStep, 0.2);
  for (const std::string& page : pages) {
    const double start = web::secondsOfWork();
    // Drawing counts too, and may start further work, so the events are waited for once more
    // before the time is read.
    write(page), paint(), events();
    EXPECT_LT(web::secondsOfWork() - start, 2) << page.substr(0, 60);
  }
  web::PageLimits::longestStep = usual;
}

TEST_F(Web, ALongPageShowsAndScrolls) {
  write(
      "<base href='" + server.address() +
      "/'><link rel=stylesheet href=look.css><h1>Terms of use</h1>"
      "<img src=old.png style='float: right; margin-left: 8px'><p>Please read these <b>terms</b> and the "
      "<a href='#end'>last words</a> with <i>care</i>. <img class=vast src=vast.png>"
      "利用規約をよくお読みになってから、ゲームをおたのしみください。</p>"
      "<ul><li>Be kind.<li>Keep your password.</ul><ol><li>One<li>Two</ol>"
      "<table border=1><tr><th>Item<th>Price<tr><td>Potion<td>30</table>"
      "<p>Code: <input name=code value=AB> <button>Send</button></p>" +
      times(40, "<p>The heroes of the realm agree to share their loot, and to leave the slimes in peace on Sundays.") +
      "<p id=end>The end");
  shows("img");  // with the styles that have come, which ask for more
  events();
  click("input");
  input.text("-1234");
  // The picture that is too wide takes no room, while the page around it is shown.
  EXPECT_EQ(shown().boxOf(".vast")->width, 0);
  const Box image = shown().boxOf("img").value(), field = shown().boxOf("input").value();
  auto picture = shot("top");
  // The width can only come from the picture itself, which was reached through a redirect.
  EXPECT_EQ(image.width, 120);
  EXPECT_EQ(picture->pixel(int(image.x) + 5, int(image.y) + 5), ORANGE);
  // This colour stands in the sheet that look.css imports, so imports are followed, and the
  // sheet's import of itself doesn't hold that up.
  EXPECT_EQ(picture->pixel(AREA.x, AREA.y), CREAM);
  EXPECT_EQ(picture->pixel(AREA.x - 1, AREA.y), BLACK);
  EXPECT_EQ(picture->pixel(int(field.right()) - 5, int(field.y) + 5), WHITE);

  const unsigned layouts = shown().page()->revision();
  // At 5, 5 the pointer is outside the view, so only the second turn of the wheel scrolls, by 60.
  input.wheel(-1, 5, 5);
  input.wheel(-1, 100, 100);
  EXPECT_EQ(shown().scrolled(), 60);
  const Box link = shown().boxOf("a").value();
  input.press(MouseButton::Left, link.x + 2, link.y + 2);
  // Dragging down by 30 pulls the page along, from 60 back to 30.
  input.move(link.x + 2, link.y + 32);
  input.release(MouseButton::Left, link.x + 2, link.y + 32);
  EXPECT_EQ(shown().scrolled(), 30);
  EXPECT_EQ(events(), "");  // a drag is no click

  // The field's box was measured in the window before any scrolling, so taking off the top of the
  // area gives its place on the page. Half its height more puts the area's edge through its
  // middle.
  shown().scrollTo(field.y - AREA.y + field.height / 2);
  picture = shot("cut-field");
  // The upper half of the field must be cut off and not drawn above the area.
  for (int y = 0; y < AREA.y; ++y)
    for (int x = 0; x < 640; ++x) ASSERT_EQ(picture->pixel(x, y), BLACK);

  input.wheel(100, 100, 100);
  // The base address makes the link one to the server, and the listener is asked, but a place on
  // the same page is only scrolled to. No "complete" follows.
  EXPECT_EQ(click("a"), "text>/#end ");
  EXPECT_LT(shown().boxOf("#end")->bottom(), AREA.y + AREA.height);
  // Neither scrolling nor dragging nor the jump may lay the page out again.
  EXPECT_EQ(shown().page()->revision(), layouts);
  const int height = shown().page()->height();
  // A narrower area does need a new layout, in which the lines wrap sooner and the page grows.
  view->setArea({0, 0, 300, 480});
  shot("narrow");
  EXPECT_GT(shown().page()->height(), height);
}

}  // namespace

/*
 * Brings an address or a text to the screen and keeps the history. A load begins in start(), goes
 * on in a later turn through fetch() and its redirects, and ends in show(), which replaces the
 * page only after the new one has been laid out; a load that fails before then leaves page and
 * history as they were. m_load numbers the loads, and late answers and jobs with an old number are
 * dropped. Links come in through follow(), and both links and redirects first ask the listeners of
 * LOCATION_CHANGING.
 */
#include "platform/web/web_view.h"

#include <vector>

#include "platform/connections/http_hop.h"
#include "platform/loop.h"
#include "platform/web/address.h"
#include "platform/web/page.h"
#include "platform/web/page_view.h"

namespace platform {

namespace {

constexpr std::size_t LONGEST_HISTORY = 50;

// Decides which page is shown.
class DrawnWebView final : public WebView {
 public:
  DrawnWebView() {
    // The failure is reported in the middle of arranging or painting, where a listener must not
    // dispose the view or change its page. The reason is copied, as the page that holds it may be
    // gone by then.
    m_view->onFailure = {this, [this](const std::string& reason) { later([this, reason] { fail(reason); }); }};
  }

  void dispose() override {
    WebView::dispose();
    m_view->removeFromParent();
    m_view->setPage(nullptr);
  }

  void loadUrl(const std::string& url) override { start({.url = url}); }
  void loadText(std::string html) override { start({.isText = true, .html = std::move(html)}); }
  bool canGoBack() const override { return m_history.size() > 1; }
  void historyBack() override {
    if (!canGoBack()) return;
    // A copy, since the history stays unchanged until the page is shown. Going back from B to A
    // then removes B, which leaves A as the last.
    Visit before = m_history[m_history.size() - 2];
    before.isBack = true;
    start(std::move(before));
  }

  void setArea(const Area& area) override { m_view->setArea(area); }
  void attach(Stage& stage) override {
    if (!IsGone()) stage.addChild(m_view);
  }
  void detach() override { m_view->removeFromParent(); }

 private:
  struct Visit {
    std::string url;
    bool isText = false;
    // A text is shown again from here, while an address is fetched anew.
    std::string html;  // of a text only
    bool isBack = false;
    int redirects = 0;
  };

  ~DrawnWebView() override { m_view->removeFromParent(); }

  // In another turn, unless the view is gone or has begun another load by then.
  void later(std::function<void()> job) {
    post([call = kv_Call<>(this, [this, load = m_load, job = std::move(job)] {
            if (load == m_load) job();
          })] { call(); });
  }

  void start(Visit visit) {
    // Must come before later(), which remembers the number; the other way round, the job would
    // find itself outdated and not run.
    ++m_load;
    later([this, visit = std::move(visit)] { visit.isText ? show(visit, visit.html) : fetch(visit); });
  }

  // False also when a listener has disposed the view or given it another page.
  bool mayGoTo(const std::string& location, bool isFromText) {
    const unsigned load = m_load;
    LocationChange change{location, isFromText};
    dispatch(LOCATION_CHANGING, &change);
    // The listeners hear of a bridge address too, but it is never loaded.
    return !change.cancelled && !IsGone() && load == m_load && !web::isBridge(location);
  }

  void follow(const std::string& reference) {
    const Visit& shown = m_history.back();
    const std::string location = web::resolve(m_view->page()->base(), reference);
    // Looks at the reference as written: "#top" scrolls, while "page.html#top" loads, even if it
    // names the page that is shown.
    const bool isOnPage = reference.starts_with('#');
    if (!mayGoTo(location, shown.isText)) return;
    if (isOnPage) m_view->scrollToAnchor(reference.substr(1));
    else start({.url = location});
  }

  void fetch(const Visit& visit) {
    // Ends without an error, unlike an address that cannot be fetched.
    if (web::isBridge(visit.url)) return;
    const std::string url = web::fetchable(visit.url);
    if (url.empty()) return fail("Only http and https pages can be shown.");
    httpHop(url, web::Page::MOST_BYTES, {this, [this, visit, load = m_load](HttpAnswer& answer, const std::string& to) {
                                           if (load != m_load) return;
                                           if (!answer.ok()) fail(answer.error.text);
                                           else if (to.empty()) show(visit, std::move(answer.body));
                                           else redirect(visit, to);
                                         }});
  }

  void redirect(Visit visit, const std::string& to) {
    if (++visit.redirects > web::MOST_REDIRECTS) return fail("The page is redirected too often.");
    visit.url = to;
    // Asks for each hop, so a listener can also stop a redirect. The load then ends without an
    // error.
    if (mayGoTo(to, false)) fetch(visit);
  }

  void show(const Visit& visit, std::string html) {
    const auto page = kv_Make<web::Page>(std::move(html), visit.url, visit.isText);
    if (!page->layOut(m_view->width(), m_view->height())) return fail(page->failure());
    // Before the page is set and its scripts run, because follow() takes the last visit for the
    // one that is shown.
    remember(visit);
    // Set before the scripts run, as they may navigate. The reference is weak, since a page that
    // held itself through its own callback would never be freed; it also tells whether the page is
    // still shown when the turn comes.
    page->onNavigate = {this, [this, from = kv_Weak<web::Page>(page.get())](const std::string& reference) {
                          later([this, from, reference] {
                            if (from.refersTo(m_view->page())) follow(reference);
                          });
                        }};
    m_view->setPage(page);
    page->runScripts();
    dispatch(COMPLETE);
  }

  void remember(const Visit& visit) {
    if (visit.isBack) return m_history.pop_back();
    // The oldest visit makes room for the 51st.
    if (m_history.size() == LONGEST_HISTORY) m_history.erase(m_history.begin());
    // Leaves out isBack and the count of redirects, so that a later return starts fresh. The
    // address is the one after all redirects.
    m_history.push_back({visit.url, visit.isText, visit.html});
  }

  void fail(const std::string& reason) { dispatch(LOAD_ERROR, reason); }

  kv_Ref<web::PageView> m_view = kv_Make<web::PageView>();
  std::vector<Visit> m_history;  // the last is shown
  unsigned m_load = 0;           // counts them, so that the answer to an earlier one is dropped
};

}  // namespace

kv_Ref<WebView> makeWebView() { return kv_Make<DrawnWebView>(); }

}  // namespace platform

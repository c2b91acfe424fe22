#pragma once

#include <string>

#include "platform/notifier.h"
#include "platform/pictures/bitmap.h"

// Shows web pages over the stage. The view of a PC draws them itself (page_view.h): HTML and CSS in UTF-8, PNG and
// JPEG, over http and https only. Scripts and input fields work in pages that were loaded as text, never in fetched
// ones; page_script.h tells what they can reach. A phone would derive its own view.
//
// No event comes inside a call, and a listener may dispose the view.
namespace platform {

class Stage;

// Scripts tell the client something by going to an address on this host. It is never fetched, and that is no error.
inline constexpr char BRIDGE_HOST[] = "bridge.localhost";

class WebView : public Notifier {
 public:
  struct LocationChange {
    std::string location;     // as the page has written it, completed by the page's own address if it has one
    bool isFromText = false;  // asked for by a page that loadText() gave, not by a fetched one or a redirect
    bool cancelled = false;
  };
  // Before a link, a redirect or a script's assignment is followed; not for loadUrl() and historyBack() themselves.
  static inline const kv_EventType<LocationChange*> LOCATION_CHANGING{"locationChanging"};
  static inline const kv_EventType<> COMPLETE{"complete"};  // another page is there; its styles and pictures follow
  // With a text for the player, which holds no address. The page before stays.
  static inline const kv_EventType<std::string> LOAD_ERROR{"error"};

  // Each ends the load that is under way. Pages also load while the view is on no stage.
  virtual void loadUrl(const std::string& url) = 0;
  virtual void loadText(std::string html) = 0;
  virtual bool canGoBack() const = 0;
  virtual void historyBack() = 0;

  virtual void setArea(const Area& area) = 0;  // in pixels of the stage
  virtual void attach(Stage& stage) = 0;       // on top of what is there
  virtual void detach() = 0;                   // as disposing does
};

kv_Ref<WebView> makeWebView();

}  // namespace platform

/*
 * Runs web requests with libcurl's multi interface on one background thread and hands each answer
 * back through the main loop. A request is built as a Transfer on the caller's thread, queued
 * under a mutex, and driven by the network's thread until curl reports it done. That thread either
 * sends it on to a redirect's target or fills in its answer, then posts it to the loop, where the
 * call is made and the Transfer is freed. Downloads share a few atomics with their Transfer, for
 * progress and cancelling.
 */
#include "platform/connections/http.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <memory>
#include <mutex>
#include <thread>

#include "platform/connections/http_hop.h"
#include "platform/loop.h"
#include "platform/real_work.h"

namespace platform {

// Shared with the network's thread.
struct HttpDownload::Progress {
  std::atomic<std::int64_t> loaded = 0, total = 0;
  std::atomic<bool> isCancelled = false;
};

namespace {

constexpr long MOST_REDIRECTS = 10;
constexpr std::size_t MOST_BYTES = 4 << 20, MOST_BYTES_OF_DOWNLOAD = 1 << 30;
constexpr long MOST_CONNECTIONS = 64;  // more requests wait for their turn: files have to be opened, too

// The network's thread works with copies: a Transfer keeps its stall limit, and curl is given the
// connect limit while the request is built.
HttpSettings settings;

// The network's thread works on all but the call, which counts its holders without locks and stays with the main
// thread.
struct Transfer {
  explicit Transfer(HttpCall call) : answered(std::move(call)), easy(curl_easy_init()) {
    if (!easy) throw std::bad_alloc();
  }
  // curl does not copy the header list, so the list has to outlive the handle.
  ~Transfer() {
    curl_easy_cleanup(easy);
    curl_slist_free_all(headers);
  }
  Transfer(const Transfer&) = delete;
  Transfer& operator=(const Transfer&) = delete;

  const RealWork counted{RealWork::NETWORK};
  HttpCall answered;
  HttpAnswer answer;
  std::shared_ptr<HttpDownload::Progress> progress;  // null when nobody asks
  std::shared_ptr<std::string> redirect;             // for who follows it himself; else null
  std::size_t mostBytes = MOST_BYTES;
  CURL* easy;
  curl_slist* headers = nullptr;
  long redirects = 0;  // that followRedirect() has seen
  char reason[CURL_ERROR_SIZE] = "";

  using Clock = std::chrono::steady_clock;
  std::chrono::seconds longestStall{settings.stallSeconds};
  Clock::time_point lastMove = Clock::now();
  // No real count is negative, so the first watch() sees movement and starts the stall clock.
  curl_off_t moved = -1;
};

// Called by curl every now and then; answering other than 0 ends the transfer.
int watch(void* watched, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t sent) {
  constexpr curl_off_t STEP = 1000;  // single bytes now and then would take for ever
  auto& transfer = *static_cast<Transfer*>(watched);
  if (const auto& progress = transfer.progress) {
    if (progress->isCancelled) return 1;
    progress->total = total, progress->loaded = received;
  }
  const auto now = Transfer::Clock::now();
  // Each direction counts in steps of 1000 bytes, rounded up: 1500 received bytes give 2, 1999
  // still give 2, and 2001 give 3, which restarts the clock.
  const curl_off_t moved = (received + STEP - 1) / STEP + (sent + STEP - 1) / STEP;
  if (std::exchange(transfer.moved, moved) != moved) transfer.lastMove = now;
  return now - transfer.lastMove > transfer.longestStall;
}

// Runs on the network's thread once no redirect is left to follow. A cancelled transfer is never
// answered, so a callback's abort that reaches the caller is a stall and is told as a timeout. A
// write error stems from receive() refusing bytes. Emptying the reason lets curl's general text
// for the new code take its place.
void conclude(Transfer& transfer, CURLcode result) {
  if (result == CURLE_ABORTED_BY_CALLBACK) result = CURLE_OPERATION_TIMEDOUT, *transfer.reason = 0;
  if (result == CURLE_WRITE_ERROR) result = CURLE_FILESIZE_EXCEEDED, *transfer.reason = 0;
  HttpAnswer& answer = transfer.answer;
  long status = 0;
  curl_easy_getinfo(transfer.easy, CURLINFO_RESPONSE_CODE, &status);
  answer.status = int(status);
  const char* to = nullptr;
  curl_easy_getinfo(transfer.easy, CURLINFO_REDIRECT_URL, &to);
  if (transfer.redirect && to) *transfer.redirect = to;
  // watch() may not have run since the last bytes came, so the count is brought up to the full
  // body.
  if (result == CURLE_OK && transfer.progress) transfer.progress->loaded = std::int64_t(answer.body.size());
  if (result == CURLE_OK) return;
  // A page that is not found gives id 404; failures without such a status carry curl's own code,
  // as 28 for a timeout.
  answer.error.id = result == CURLE_HTTP_RETURNED_ERROR ? answer.status : int(result);
  answer.error.text = *transfer.reason ? transfer.reason : curl_easy_strerror(result);
  answer.body.clear();
}

// Scheme, host and port; empty for what is no address.
std::string originOf(const char* address) {
  const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
  if (!url || curl_url_set(url.get(), CURLUPART_URL, address, 0) != CURLUE_OK) return "";
  std::string origin;
  for (const CURLUPart part : {CURLUPART_SCHEME, CURLUPART_HOST, CURLUPART_PORT}) {
    char* text = nullptr;
    if (curl_url_get(url.get(), part, &text, CURLU_DEFAULT_PORT) != CURLUE_OK) return "";
    origin += std::string(text) + ' ';
    curl_free(text);
  }
  return origin;
}

// curl would carry our headers anywhere, so a request that has some is led on from here. True: it is ready to run
// again.
bool followRedirect(Transfer& transfer, CURLcode& result) {
  constexpr long KEEPS_METHOD = 307;  // and 308
  const char *from = nullptr, *to = nullptr;
  long status = 0;
  curl_easy_getinfo(transfer.easy, CURLINFO_EFFECTIVE_URL, &from);
  curl_easy_getinfo(transfer.easy, CURLINFO_REDIRECT_URL, &to);
  curl_easy_getinfo(transfer.easy, CURLINFO_RESPONSE_CODE, &status);
  if (result != CURLE_OK || !transfer.headers || !to) return false;
  if (++transfer.redirects > MOST_REDIRECTS) return result = CURLE_TOO_MANY_REDIRECTS, false;
  // Only the handle forgets the headers. The list itself stays, so later hops still come through
  // here, and the headers are not put back even if a hop returns to the first origin.
  if (originOf(from) != originOf(to)) curl_easy_setopt(transfer.easy, CURLOPT_HTTPHEADER, nullptr);
  // 301, 302 and 303 go on as a GET without the form; 307 and 308 send the same method and body
  // again.
  if (status < KEEPS_METHOD) curl_easy_setopt(transfer.easy, CURLOPT_HTTPGET, 1L);
  curl_easy_setopt(transfer.easy, CURLOPT_URL, std::string(to).c_str());
  // Else the redirect's own page would stand in front of the final answer.
  transfer.answer.body.clear();
  return true;
}

// One thread for all transfers.
class Network {
 public:
  Network() {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    m_multi = curl_multi_init();
    if (!m_multi) throw std::bad_alloc();
    curl_multi_setopt(m_multi, CURLMOPT_MAX_TOTAL_CONNECTIONS, MOST_CONNECTIONS);
    // Started last, when the multi handle and the members declared after the thread are ready for
    // work().
    m_thread = std::thread([this] { work(); });
  }

  void add(std::unique_ptr<Transfer> transfer) {
    {
      const std::lock_guard lock(m_mutex);
      m_added.push_back(transfer.release());
    }
    // Wakes the thread from its poll, which may last a minute when idle. If it is not polling just
    // now, the next poll returns at once, so no request is overlooked.
    curl_multi_wakeup(m_multi);
  }

  // What is on its way stays unanswered.
  void end() {
    {
      const std::lock_guard lock(m_mutex);
      m_ending = true;
    }
    curl_multi_wakeup(m_multi);
    m_thread.join();
  }

 private:
  void work() {
    constexpr int STALL_CHECK_MS = 250, IDLE_MS = 60000;
    while (takeAdded()) {
      int running = 0;
      curl_multi_perform(m_multi, &running);
      deliverFinished();
      // While transfers run, the short wait lets curl call watch() often enough to notice a stall
      // or a cancelled download even when no bytes arrive.
      curl_multi_poll(m_multi, nullptr, 0, running ? STALL_CHECK_MS : IDLE_MS, nullptr);
    }
  }

  // A multi handle must not be used by two threads at once, so other threads only leave pointers
  // in the list and this one gives them to curl.
  bool takeAdded() {
    const std::lock_guard lock(m_mutex);
    for (Transfer* transfer : m_added) curl_multi_add_handle(m_multi, transfer->easy);
    m_added.clear();
    return !m_ending;
  }

  void deliverFinished() {
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(m_multi, &left)) {
      // Copied now, because the message does not outlive the handle's removal below.
      CURLcode result = message->data.result;
      Transfer* transfer = nullptr;
      curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
      curl_multi_remove_handle(m_multi, transfer->easy);
      if (followRedirect(*transfer, result)) {
        curl_multi_add_handle(m_multi, transfer->easy);
        continue;
      }
      conclude(*transfer, result);
      // The Transfer is freed in the main thread, also when it is not answered, since the call it
      // holds counts without locks. Cancelling is looked up again here, as it may have come after
      // the transfer ended.
      post([transfer] {
        const std::unique_ptr<Transfer> owned(transfer);
        if (!transfer->progress || !transfer->progress->isCancelled) transfer->answered(transfer->answer);
      });
    }
  }

  CURLM* m_multi;
  std::thread m_thread;
  std::mutex m_mutex;
  std::vector<Transfer*> m_added;
  bool m_ending = false;
};

// The first request that needs it starts the thread. The object is never deleted; at exit its
// thread is only told to end and joined.
Network& network() {
  static Network& network = *new Network;
  static const struct AtExit {
    ~AtExit() { network.end(); }
  } atExit;
  return network;
}

// Answering other than the size ends the transfer. No error may pass through curl.
std::size_t receive(const char* bytes, std::size_t, std::size_t size, void* receiver) try {
  auto& transfer = *static_cast<Transfer*>(receiver);
  std::string& received = transfer.answer.body;
  // The body never exceeds the limit, so the subtraction cannot wrap. With 4194000 of 4194304
  // bytes held, a piece of 304 still fits and one of 305 ends the transfer.
  if (size > transfer.mostBytes - received.size()) return 0;
  if (curl_off_t total = 0; received.empty()) {  // else a large pack is copied again and again as it grows
    curl_easy_getinfo(transfer.easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &total);
    // An unknown length is told as -1 and reserves nothing; an exaggerated one reserves no more
    // than the limit.
    received.reserve(std::size_t(std::clamp<curl_off_t>(total, 0, curl_off_t(transfer.mostBytes))));
  }
  received.append(bytes, size);
  return size;
} catch (const std::bad_alloc&) {
  return 0;
}

// The view is given its length because the zero byte would end it early; in a header that byte
// would cut the line short.
bool breaksLine(const HttpFields::value_type& header) {
  return (header.first + header.second).find_first_of(std::string_view("\r\n\0", 3)) != std::string::npos;
}

struct Special {
  std::shared_ptr<HttpDownload::Progress> progress = nullptr;
  std::shared_ptr<std::string> redirect = nullptr;
  std::size_t mostBytes = MOST_BYTES;
  bool isSentOnce = false;
};

void request(const std::string& url, const std::string* form, const HttpFields& headers, HttpCall answered,
             Special special = {}) {
  // Posted rather than called here, so that a refusal also arrives in a turn of the loop, after
  // the caller has returned.
  if (std::ranges::any_of(headers, breaksLine))
    return post([answered] {
      HttpAnswer refusal{.error = {CURLE_BAD_FUNCTION_ARGUMENT, "a header holds a line break"}};
      answered(refusal);
    });
  // Comes before the Transfer, because its constructor sets up libcurl as a whole and the first
  // easy handle needs that.
  Network& runner = network();
  auto transfer = std::make_unique<Transfer>(std::move(answered));
  transfer->progress = std::move(special.progress);
  transfer->redirect = std::move(special.redirect);
  transfer->mostBytes = special.mostBytes;
  CURL* easy = transfer->easy;
  curl_easy_setopt(easy, CURLOPT_PRIVATE, transfer.get());
  curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, transfer->reason);
  curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // else a name server that is silent holds all requests and the exit
  curl_easy_setopt(easy, CURLOPT_URL, url.c_str());
  // No such protocol exists, so an address without a scheme fails instead of having one guessed.
  curl_easy_setopt(easy, CURLOPT_DEFAULT_PROTOCOL, "none");
  curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, long(headers.empty() && !transfer->redirect));
  curl_easy_setopt(easy, CURLOPT_MAXREDIRS, MOST_REDIRECTS);
  curl_easy_setopt(easy, CURLOPT_FAILONERROR, 1L);
  curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, long(settings.connectSeconds));
  // Progress calls are off by default, and without them watch() would neither stop a stalled
  // transfer nor a cancelled one.
  curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
  curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, watch);
  curl_easy_setopt(easy, CURLOPT_XFERINFODATA, transfer.get());
  // Ends a transfer early when the server announces too large a size; receive() catches those that
  // announce none.
  curl_easy_setopt(easy, CURLOPT_MAXFILESIZE_LARGE, curl_off_t(special.mostBytes));
  curl_easy_setopt(easy, CURLOPT_FRESH_CONNECT, long(special.isSentOnce));
  curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, receive);
  curl_easy_setopt(easy, CURLOPT_WRITEDATA, transfer.get());
  if (form) {
    // The size must be set before the copy, which goes by it; the copy is needed as the form's
    // text ends with the caller.
    curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(form->size()));
    curl_easy_setopt(easy, CURLOPT_COPYPOSTFIELDS, form->c_str());
  }
  for (auto& [name, value] : headers) {
    const std::string line = value.empty() ? name + ';' : name + ": " + value;  // curl's way to send an empty one
    transfer->headers = curl_slist_append(transfer->headers, line.c_str());
  }
  curl_easy_setopt(easy, CURLOPT_HTTPHEADER, transfer->headers);
  runner.add(std::move(transfer));
}

std::string escaped(const std::string& text) {
  const std::unique_ptr<char, decltype(&curl_free)> escaped(curl_easy_escape(nullptr, text.data(), int(text.size())),
                                                            curl_free);
  return escaped ? escaped.get() : "";
}

// The pairs a = "1 2" and b = "&" become "a=1%202&b=%26", so a value cannot be taken for a
// separator.
std::string encoded(const HttpFields& form) {
  std::string text;
  for (auto& [name, value] : form) text += (text.empty() ? "" : "&") + escaped(name) + '=' + escaped(value);
  return text;
}

}  // namespace

void httpGet(const std::string& url, HttpCall answered, const HttpFields& headers) {
  request(url, nullptr, headers, std::move(answered));
}

void httpPost(const std::string& url, const HttpFields& form, HttpCall answered, const HttpFields& headers) {
  const std::string body = encoded(form);
  request(url, &body, headers, std::move(answered));
}

void httpPostOnce(const std::string& url, const HttpFields& form, HttpCall answered, const HttpFields& headers) {
  const std::string body = encoded(form);
  request(url, &body, headers, std::move(answered), {.isSentOnce = true});
}

void httpHop(const std::string& url, std::size_t mostBytes, HopCall answered) {
  // Held by both the Transfer and the call: conclude() writes it before the answer is posted, so
  // the main thread reads it finished.
  const auto redirect = std::make_shared<std::string>();
  request(url, nullptr, {}, [answered, redirect](HttpAnswer& answer) { answered(answer, *redirect); },
          {.redirect = redirect, .mostBytes = mostBytes});
}

HttpDownload::HttpDownload(const std::string& url, HttpCall answered) : m_progress(std::make_shared<Progress>()) {
  request(url, nullptr, {}, std::move(answered), {.progress = m_progress, .mostBytes = MOST_BYTES_OF_DOWNLOAD});
}

std::int64_t HttpDownload::bytesLoaded() const { return m_progress->loaded; }
std::int64_t HttpDownload::bytesTotal() const { return m_progress->total; }
// Only sets a flag: the transfer ends at its next watch(), and an answer already posted is dropped
// in its turn. The shared progress outlives this object until then.
void HttpDownload::cancel() { m_progress->isCancelled = true; }

// With a=1 to add, "p" becomes "p?a=1", "p?b=2" becomes "p?b=2&a=1", and "p?" becomes "p?a=1".
std::string withQuery(const std::string& url, const HttpFields& form) {
  if (form.empty() || url.ends_with('?') || url.ends_with('&')) return url + encoded(form);
  return url + (url.find('?') == url.npos ? '?' : '&') + encoded(form);
}

const HttpSettings& httpSettings() { return settings; }
void setHttpSettings(const HttpSettings& changed) { settings = changed; }

}  // namespace platform

/*
 * Requests pass through two queues: m_waiting holds those not yet begun, m_answers those whose
 * result is ready for the caller. Load() queues a request, start() begins as many as there are
 * free slots, begin() picks disk or web, and decode() does the slow part on a worker. answer()
 * then hands the results out in short turns. m_loading ties both ends together: a slot is taken at
 * the dequeue and given back only after the caller was answered, so undelivered answers also hold
 * back new loads.
 */
#include "files/loader_manager.h"

#include <chrono>
#include <memory>
#include <utility>

#include "base/events/event_helper.h"
#include "files/path_helper.h"
#include "platform/connections/http.h"
#include "platform/files.h"
#include "platform/workers.h"

kv_LoaderManager& kv_LoaderManager::INST() {
  static auto& instance = *new kv_Ref<kv_LoaderManager>;
  if (!instance || instance->IsGone()) instance = kv_Make<kv_LoaderManager>();
  return *instance;
}

void kv_LoaderManager::dispose() {
  m_waiting.Clear();
  kv_IBase::dispose();
}

void kv_LoaderManager::Load(std::string url, kv_ContentKind kind, kv_Call<kv_Loaded&> answered) {
  m_waiting.Enqueue({std::move(url), kind, std::move(answered)});
  start();
}

void kv_LoaderManager::start() {
  if (qd_EventHelper::isPause()) {
    // Late calls run once the pause is over.
    if (!std::exchange(m_startsAfterPause, true))
      qd_EventHelper::DispatchEvent(0, {this, [this] {
                                          m_startsAfterPause = false;
                                          start();
                                        }});
    return;
  }
  while (m_loading < MAX_LOADER && !m_waiting.IsEmpty()) {
    ++m_loading;
    begin(m_waiting.Dequeue());
  }
}

void kv_LoaderManager::begin(const Request& request) {
  if (!qd_PathHelper::IsRemotePath(request.url)) {
    decode(request,
           [url = request.url](platform::IoError& error) { return platform::readFile(url, &error).value_or(""); });
    return;
  }
  platform::httpGet(request.url, {this, [this, request](platform::HttpAnswer& got) {
                                    // The body sits behind a shared pointer because std::function
                                    // must be able to copy what it holds; the worker moves the
                                    // body out, so this source can be read only once.
                                    const auto answer = std::make_shared<platform::HttpAnswer>(std::move(got));
                                    decode(request, [answer](platform::IoError& error) {
                                      error = answer->error;
                                      return std::move(answer->body);
                                    });
                                  }});
}

// The bytes are taken and made into content on a worker thread.
void kv_LoaderManager::decode(const Request& request, std::function<std::string(platform::IoError&)> bytes) {
  const auto work = [bytes = std::move(bytes), kind = request.kind] {
    kv_Loaded loaded;
    std::string taken = bytes(loaded.error);
    if (loaded.error.id == 0) loaded.content = kv_Decode(std::move(taken), kind, loaded.message);
    return loaded;
  };
  platform::inBackground<kv_Loaded>(work, {this, [this, answered = request.answered](kv_Loaded& loaded) {
                                             m_answers.push_back({answered, std::move(loaded)});
                                             answerLater();
                                           }});
}

void kv_LoaderManager::answerLater() {
  // Emptiness is tested first, so the flag is set only when a call to answer() is really
  // scheduled.
  if (m_answers.empty() || std::exchange(m_isAnswerDue, true)) return;
  const kv_Call<> later{this, [this] { answer(); }};
  if (qd_EventHelper::isPause()) qd_EventHelper::DispatchEvent(0, later);  // after the pause
  else platform::post([later] { later(); });
}

void kv_LoaderManager::answer() {
  using Clock = std::chrono::steady_clock;
  const auto end = Clock::now() + std::chrono::milliseconds(3);
  // Cleared before the loop, or answerLater() at the end would take the next turn for scheduled
  // and the rest would stay.
  m_isAnswerDue = false;
  while (!m_answers.empty() && !qd_EventHelper::isPause() && Clock::now() < end) {
    Answer next = std::move(m_answers.front());
    m_answers.pop_front();
    qd_EventHelper::Run(next.answered, next.loaded);
    // Given back after the callback, so with all slots taken a Load() made inside it waits for the
    // start() below.
    --m_loading;
    start();
  }
  answerLater();
}

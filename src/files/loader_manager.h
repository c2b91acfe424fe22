#pragma once

#include <deque>
#include <functional>
#include <string>

#include "base/lists/queues.h"
#include "files/content.h"
#include "objects/call.h"
#include "platform/io_error.h"

// What became of a request: content, or why there is none.
struct kv_Loaded {
  platform::IoError error;  // id 0: the file was read
  kv_Content content;
  std::string message;  // what was wrong with the bytes that were read
};

// Loads whole files and web addresses beside the main thread: a few at once, the others wait and are served in the
// order of asking. The answers of a turn of the loop take 3 ms, the rest waits for the next one. While the late calls
// are paused nothing starts and no answer is given.
class kv_LoaderManager : public kv_IBase {
 public:
  static constexpr int MAX_LOADER = 20;

  static kv_LoaderManager& INST();  // a new one after dispose()

  // Each request ends with exactly one call, unless its owner or the manager is gone.
  void Load(std::string url, kv_ContentKind kind, kv_Call<kv_Loaded&> answered);
  int readyToLoadCount() const { return m_waiting.Count(); }
  void dispose() override;

 private:
  struct Request {
    std::string url;
    kv_ContentKind kind;
    kv_Call<kv_Loaded&> answered;
  };

  void start();
  void begin(const Request& request);
  void decode(const Request& request, std::function<std::string(platform::IoError&)> bytes);
  void answerLater();
  void answer();

  kv_CircularQueue<Request> m_waiting{4096, false};
  int m_loading = 0;
  bool m_startsAfterPause = false;

  struct Answer {
    kv_Call<kv_Loaded&> answered;
    kv_Loaded loaded;
  };
  std::deque<Answer> m_answers;
  bool m_isAnswerDue = false;
};

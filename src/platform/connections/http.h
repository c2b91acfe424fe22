#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "objects/call.h"
#include "platform/io_error.h"

// Web requests, http and https only. They run beside the main thread, which gets their answers in a turn of the loop.
namespace platform {

using HttpFields = std::vector<std::pair<std::string, std::string>>;

struct HttpAnswer {
  std::string body;
  int status = 0;  // 0: no answer came
  IoError error;   // id 0: none. A status of 400 or above is one
  bool ok() const { return error.id == 0; }
};

// Redirects are followed, but the headers stay with the origin that they were meant for. One with a line break fails
// the request. Each request ends with exactly one call, unless its owner is gone; no request waits for ever. An answer
// of more than 4 MB is an error: whoever parses it does so between two frames.
using HttpCall = kv_Call<HttpAnswer&>;
void httpGet(const std::string& url, HttpCall answered, const HttpFields& headers = {});
void httpPost(const std::string& url, const HttpFields& form, HttpCall answered, const HttpFields& headers = {});
// For what must not happen twice: a post on a kept connection is sent again when that proves dead, this one never.
void httpPostOnce(const std::string& url, const HttpFields& form, HttpCall answered, const HttpFields& headers = {});

// A GET for large files, which tells how far it is. Cancelling it, or letting it go, ends the transfer, and no answer
// comes.
class HttpDownload {
 public:
  struct Progress;

  HttpDownload(const std::string& url, HttpCall answered);
  ~HttpDownload() { cancel(); }
  HttpDownload(const HttpDownload&) = delete;
  HttpDownload& operator=(const HttpDownload&) = delete;

  std::int64_t bytesLoaded() const;
  std::int64_t bytesTotal() const;  // 0 while the server has not told
  void cancel();

 private:
  std::shared_ptr<Progress> m_progress;
};

std::string withQuery(const std::string& url, const HttpFields& form);  // for a GET

struct HttpSettings {
  int connectSeconds = 15;
  int stallSeconds = 30;  // without another kilobyte
};
const HttpSettings& httpSettings();
void setHttpSettings(const HttpSettings& settings);  // for the requests that follow

}  // namespace platform

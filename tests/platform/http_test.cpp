/*
 * Runs HTTP requests against a local server whose replies are chosen by path, including ones that
 * break off, stall or redirect. Answers come through callbacks while the loop turns, so each test
 * starts a request and then turns the loop until the answer is there. The checks cover status,
 * body and error, the size limit, how often a request is sent and how a form is encoded.
 */
#include "platform/connections/http.h"

#include <gtest/gtest.h>

#include <optional>

#include "server/http_server.h"
#include "support/turns.h"

using namespace platform;

namespace {

HttpServer::Reply reply(const HttpServer::Request& request) {
  using Reply = HttpServer::Reply;
  // The length is given because the first byte is a zero, which would end the string.
  if (request.target == "/file") return {.body = std::string("\0\1\2", 3)};
  if (request.target == "/large") return {.body = std::string(5 << 20, 'x')};
  if (request.target == "/moved") return {.status = 302, .headers = {{"Location", "/file"}}};
  if (request.target == "/to-disk") return {.status = 302, .headers = {{"Location", "file:///etc/hostname"}}};
  if (request.target == "/around") return {.status = 302, .headers = {{"Location", "/around"}}};
  if (request.target == "/cut") return {.body = "cut in the middle", .end = Reply::Cut};
  if (request.target == "/stall") return {.body = "never whole", .end = Reply::Stall};
  if (request.target == "/drip") return {.body = std::string(900, 'x'), .end = Reply::Drip};
  return {.status = 404, .body = "Not found"};
}

HttpAnswer answerTo(const std::string& url) {
  std::optional<HttpAnswer> answer;
  httpGet(url, [&](HttpAnswer& got) { answer = std::move(got); });
  EXPECT_FALSE(answer);  // never inside the call
  EXPECT_TRUE(turnsUntil([&] { return answer.has_value(); })) << url;
  // After a timeout an empty answer is returned, so the caller's checks fail one by one and the
  // test goes on.
  return answer.value_or(HttpAnswer{});
}

TEST(Http, GetGivesBytesOrAnError) {
  const HttpServer server(reply);
  const struct {
    std::string url;
    bool ok;
    int status;
  } cases[] = {{server.address() + "/file", true, 200},     {server.address() + "/moved", true, 200},
               {server.address() + "/none", false, 404},    {server.address() + "/cut", false, 200},
               {server.address() + "/stall", false, 200},   {server.address() + "/drip", false, 200},
               {server.address() + "/to-disk", false, 302}, {server.address() + "/around", false, 302},
               {"http://127.0.0.1:1/closed", false, 0},     {"file:///etc/hostname", false, 0},
               {"127.0.0.1/without-scheme", false, 0},      {"", false, 0}};
  for (auto& c : cases) {
    // Failing with status 200 means that the headers came but the body never ended. One second
    // keeps these cases short, and the settings go back to their defaults before the next.
    if (!c.ok && c.status == 200) setHttpSettings({.stallSeconds = 1});  // it stops halfway
    const HttpAnswer answer = answerTo(c.url);
    setHttpSettings({});
    EXPECT_EQ(answer.ok(), c.ok) << c.url;
    // A redirect that is not followed to its end keeps its 302, be it to a file: address or in a
    // circle. 0 means that no HTTP answer came at all.
    EXPECT_EQ(answer.status, c.status) << c.url;
    // A failure hands over no body, not even the part that arrived or the text of the 404 page.
    EXPECT_EQ(answer.body, c.ok ? std::string("\0\1\2", 3) : "") << c.url;
    EXPECT_EQ(answer.error.text.empty(), c.ok) << c.url;
  }
  EXPECT_EQ(answerTo(server.address() + "/none").error.id, 404);
}

// What a service answers is parsed between two frames; what a patch server has is not.
TEST(Http, OnlyADownloadMayBeLarge) {
  const HttpServer server(reply);
  // 5 << 20 is 5,242,880 bytes, more than a plain get accepts.
  EXPECT_FALSE(answerTo(server.address() + "/large").ok());
  std::size_t size = 0;
  const HttpDownload download(server.address() + "/large", [&](HttpAnswer& answer) { size = answer.body.size(); });
  EXPECT_TRUE(turnsUntil([&] { return size == 5 << 20; }));
}

// curl sends a request again when the connection that it has kept proves dead, though it may have been heard.
TEST(Http, WhatMustNotHappenTwiceIsSentOnce) {
  using Post = decltype(httpPost);
  // Two answered posts each. The plain one makes three requests, since its second goes out on the
  // kept connection and then once more; the other must stay at two.
  for (const auto& [post, times] : {std::pair<Post*, std::size_t>{httpPost, 3}, {httpPostOnce, 2}}) {
    const HttpServer server(
        [](const HttpServer::Request&) { return HttpServer::Reply{.end = HttpServer::Reply::Kept}; });
    for (int answers = 0; answers < 2;) {
      const int before = answers;
      post(server.address() + "/pay", {}, [&](HttpAnswer& answer) { answers += answer.ok(); }, {{"Gsk", "key"}});
      // Waits for each answer before the next post, so that the connection is idle and can be used
      // again.
      ASSERT_TRUE(turnsUntil([&] { return answers > before; }));
    }
    EXPECT_EQ(server.requests().size(), times);
  }
}

TEST(Http, PostSendsFieldsAndHeaders) {
  const HttpServer server;
  std::optional<HttpAnswer> answer;
  httpPost(server.address() + "/error/insert", {{"title", "a&b = ü+"}, {"desc", ""}},
           [&](HttpAnswer& got) { answer = got; }, {{"X-Token", "t1"}, {"Gsk", ""}});
  ASSERT_TRUE(turnsUntil([&] { return answer.has_value(); }));
  const auto request = server.requests().at(0);
  EXPECT_EQ(request.method, "POST");
  // A space becomes %20 rather than a plus, a real plus becomes %2B, and ü gives its two UTF-8
  // bytes. The empty field is still sent.
  EXPECT_EQ(request.body, "title=a%26b%20%3D%20%C3%BC%2B&desc=");
  EXPECT_EQ(request.headers.at("content-type"), "application/x-www-form-urlencoded");
  EXPECT_EQ(request.headers.at("x-token"), "t1");
  // An empty header has to arrive too. curl drops one that is written as a name and a colon with
  // nothing behind it.
  EXPECT_EQ(request.headers.at("gsk"), "");
}

}  // namespace

/*
 * Sends requests through the web helper to a local HTTP server and checks what the server received
 * and what the caller heard. The fixture first loads a remote config from that same server, which
 * gives the helper its base addresses. The path of a request tells the server what to reply, so a
 * test chooses the answer by the path it asks for. Popups and loader results are noted in one
 * session string, which keeps their order visible.
 */
#include "protocol/web_request_helper.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "data/text_l10n.h"
#include "engine/core_config.h"
#include "files/domain.h"
#include "forged_sample.h"
#include "fresh_folder.h"
#include "noting_session.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "server/http_server.h"
#include "support/turns.h"

namespace {

using Web = qd_WebRequestHelper;

class WebRequests : public testing::Test {
 protected:
  WebRequests() {
    platform::setAppFolder(folder.path());
    // The local config must be on disk before kv_CoreConfig is made, as it names where the remote
    // one is fetched. Requests have no base address until that has loaded, hence the wait.
    platform::writeFile(folder.path() + "/config_local.xml", "<kv><core><remote_config_url>" + server.address() +
                                                                 "/config/</remote_config_url></core></kv>");
    config = kv_Make<kv_CoreConfig>();
    EXPECT_TRUE(turnsUntil([this] { return config->is_loaded_remote_config(); }));
    kv_DOMAIN::SetFolders(forgedSample(), "");
    kv_TextL10N::INST().LoadTextXml();
  }

  // What follows "say" in the path is the answer; "goto" leads on.
  HttpServer::Reply reply(const HttpServer::Request& request) const {
    const std::string& target = request.target;
    if (target.starts_with("/config/"))
      return {.body = platform::deflate(
                  fmt::format("<config><api_request>{0}/api</api_request><billing_request>{0}/bill</billing_request>"
                              "<dunnet_request>{0}/social</dunnet_request></config>",
                              server.address()))};
    // "goto" is looked for before "say", so "/goto/sayhello" first redirects to "/sayhello", and
    // that request then answers "hello".
    if (const auto at = target.find("goto"); at != target.npos)
      return {.status = 302, .body = "moved", .headers = {{"Location", target.substr(at + 4)}}};
    if (const auto at = target.find("say"); at != target.npos) return {.body = Web::DeCodeURL(target.substr(at + 3))};
    return {.status = target.ends_with("missing") ? 404 : 200};
  }

  using Operation = void (Web::*)(const std::string&, const Web::Form&, Web::Loader, Web::Method);
  // Starts one request and turns the loop until a loader has run. The result is the session's
  // notes with the body or the error at the end, so a popup opened on the way stands before it.
  // The loaders hold references to locals, which is why the wait comes before the return.
  std::string ask(Operation operation, const std::string& path, const Web::Form& form = {},
                  Web::Method method = Web::POST) {
    bool ended = false;
    (*web.*operation)(path, form,
                      {[&](std::string& text) { session->calls += text, ended = true; },
                       [&](const platform::IoError& error) { session->calls += "error " + error.text, ended = true; }},
                      method);
    EXPECT_TRUE(turnsUntil([&] { return ended; }));
    return session->take();
  }
  static std::string lastOf(const HttpServer& server) {
    // This is a copy because looking up a missing header with [] inserts an empty one. An absent
    // key and an empty key therefore look alike here.
    auto request = server.requests().back();
    return request.method + ' ' + request.target + ' ' + request.body + " key:" + request.headers["gsk"];
  }

  FreshFolder folder;
  HttpServer server{[this](auto& request) { return reply(request); }};
  kv_Ref<kv_CoreConfig> config;
  kv_Ref<Web> web = kv_Make<Web>();
  kv_Ref<NotingSession> session = kv_Make<NotingSession>();
};

TEST_F(WebRequests, GoToTheirBaseWithTheirFormAndTheKey) {
  ask(&Web::RequestToAPI, "/a?");
  // Asks with contains, since lastOf could not tell a missing header from an empty one.
  EXPECT_FALSE(server.requests().back().headers.contains("gsk"));
  session->key = "K 1";
  const Web::Form form = {{"n", "a&b"}, {"m", ""}};
  // Base and path are joined as they are, so "/bill" and "ing" become "/billing". GET moves the
  // form into the query, with an "&" in front if the path already has a parameter, and POST leaves
  // it in the body. The key goes to the first three but not to Dunnet.
  const std::tuple<Operation, const char*, Web::Method, const char*> cases[] = {
      {&Web::RequestToAPI, "/a?", Web::POST, "POST /api/a? n=a%26b&m= key:K 1"},
      {&Web::RequestToServerList, "/a?", Web::GET, "GET /api/a?n=a%26b&m=  key:K 1"},
      {&Web::RequestToBilling, "ing", Web::GET, "GET /billing?n=a%26b&m=  key:K 1"},
      {&Web::RequestToDunnet, "/a?x=1", Web::GET, "GET /social/a?x=1&n=a%26b&m=  key:"}};
  for (const auto& [operation, path, method, expected] : cases) {
    ask(operation, path, form, method);
    EXPECT_EQ(lastOf(server), expected);
  }
  // A status of 404 reaches the error loader.
  EXPECT_TRUE(ask(&Web::RequestToAPI, "/missing").starts_with("error"));
}

TEST_F(WebRequests, TheKeyAddsNoHeaderAndStaysWithItsOrigin) {
  session->key = "secret";
  EXPECT_EQ(ask(&Web::RequestToAPI, "/goto/sayhello", {{"n", "1"}}), "hello");
  // The redirect turns the POST into a GET without its form. The key goes along, as the origin is
  // the same.
  EXPECT_EQ(lastOf(server), "GET /sayhello  key:secret");
  // A second server has another port and thus another origin, so the key is left out there.
  const HttpServer other;
  ask(&Web::RequestToAPI, "/goto" + other.address() + "/x");
  EXPECT_EQ(lastOf(other), "GET /x  key:");
  std::string endless;
  // Twelve redirects in a row are more than the helper follows.
  for (int i = 0; i < 12; ++i) endless += "/goto";
  EXPECT_TRUE(ask(&Web::RequestToAPI, endless + "/x").starts_with("error"));

  // A key with a line break ends in an error before anything is sent, so the server's count does
  // not change.
  const std::size_t asked = server.requests().size();
  session->key = "secret\r\nAdmin: yes";
  EXPECT_EQ(ask(&Web::RequestToBilling, "/a"), "error a header holds a line break");
  EXPECT_EQ(server.requests().size(), asked);
}

TEST_F(WebRequests, OnlyTheMainApiShowsTheServersErrors) {
  // Has the server answer with the given text and returns what was noted before it, which is the
  // popup or nothing. The loader must get the text unchanged, escapes included.
  const auto popupFor = [this](const std::string& answer, Operation operation = &Web::RequestToAPI) {
    const std::string heard = ask(operation, "/say" + Web::EnCodeURL(answer));
    EXPECT_TRUE(heard.ends_with(answer));
    return heard.substr(0, heard.size() - answer.size());
  };
  EXPECT_EQ(popupFor(R"({"code":"500"})"), "The server answered 500.[Close] ");
  // The server undoes one layer of escapes, so these reach the helper as written. It decodes %22
  // and %u0022 to quotes to find the code 998, and the broken escapes in "m" do not stop it.
  EXPECT_EQ(popupFor("%7B%22code%22:%u0022998%22,\"m\":\"%E9%uD83D%\"}"), "The server answered 998.[Close] ");
  // No popup opens for the code 001, a code that is a list, a list at the top, JSON that is cut
  // off or an empty body.
  for (const char* quiet : {R"({"code":"001"})", R"({"code":[]})", R"(["code"])", R"({"code":"500")", ""})
    EXPECT_EQ(popupFor(quiet), "") << quiet;
  EXPECT_EQ(popupFor(R"({"code":"500"})", &Web::RequestToServerList), "");
  // Without its texts loaded, the helper has no message to show and opens nothing.
  kv_TextL10N::INST().dispose();
  EXPECT_EQ(popupFor(R"({"code":"500"})"), "");
}

TEST_F(WebRequests, AnOwnerThatIsGoneHearsNothing) {
  const auto owner = kv_Make<kv_IBase>();
  // The loader belongs to an owner that is disposed before the answer arrives. The popup still
  // opens, and that is how the test knows the answer has come.
  web->RequestToAPI("/say" + Web::EnCodeURL(R"({"code":"500"})"), {}, {{owner.get(), [](auto&) { ADD_FAILURE(); }}});
  owner->dispose();
  EXPECT_TRUE(turnsUntil([this] { return !session->calls.empty(); }));
}

TEST(WebTexts, AreDecodedAsFarAsTheyAreSound) {
  EXPECT_EQ(Web::EnCodeURL("a b/é~😀"), "a%20b%2F%C3%A9~%F0%9F%98%80");
  EXPECT_EQ(Web::DeCodeURL("a%20b%2f%C3%A9+%F0%9F%98%80"), "a b/é+😀");
  // %C3 needs a second byte of its character, but %41 is an "A", so the first stays and the second
  // is decoded. %E3%81 lacks its third byte, and the others lack two hex digits.
  EXPECT_EQ(Web::DeCodeURL("%C3%41%zz%-1%E3%81%4"), "%C3A%zz%-1%E3%81%4");
  // The last text is nested 500000 levels deep; code that called itself for each level could run
  // out of stack.
  for (const std::string& broken :
       {std::string(), std::string("{a:1}"), std::string(500000, '[') + std::string(500000, ']')})
    EXPECT_TRUE(Web::GetDecodedJsonValue(broken).is_null());
}

}  // namespace

/*
 * Registers the fixed HTML pages, the banner pictures and one redirect with the web server.
 * servePages builds the page texts once, and their handlers hand out copies of the finished
 * replies. Only the banners are read from the disk at each request, so a changed banner shows at
 * once, while a changed village.png needs a new start.
 */
#include <fmt/format.h>

#include "forged_sample.h"
#include "platform/files.h"
#include "server/game/shop/campaigns.h"
#include "server/web_login.h"
#include "server/web_server.h"

namespace {

// The reply is captured by value: the handler owns it, and the server's threads only copy from it.
void serve(WebServer& web, const std::string& name, const WebServer::Reply& reply) {
  web.on("/pages/" + name, [reply](const WebServer::Request&) { return reply; });
}

// Title and body go in as they are, without escaping, so callers pass finished markup.
WebServer::Reply page(std::string_view title, std::string_view body) {
  // An argument, not a part of the format string, where fmt would take its braces for replacement
  // fields.
  constexpr std::string_view STYLE =
      "body { background: #FBF3E2; color: #4B3A4E; font: 20px Quicksand, sans-serif; margin: 24px }"
      "h1, a { color: #27837B }";
  return {.body = fmt::format("<!DOCTYPE html><html><head><title>{0}</title><style>{1}</style></head>"
                              "<body><h1>{0}</h1>{2}</body></html>",
                              title, STYLE, body),
          .headers = {{"Content-Type", "text/html; charset=utf-8"}}};
}

std::string terms() {
  // The links are relative to the page: from /pages/terms, "manual" leads to /pages/manual.
  std::string body = R"(<img src="village.png" height="160">
      <p>See also the <a href="manual">manual</a> and the <a href="news">news</a>.</p>)";
  for (const char* rule :
       {"This game is a sample, and nothing in it is for sale.", "Be kind to other players.",
        "A guest's game lives on one phone. Link an account to keep it.", "Keep your password to yourself.",
        "Do not feed the wolves.", "Fish that are too small go back into the pond.",
        "Dragons are ridden at your own risk.", "The servers rest now and then.", "Whoever cheats may be banned.",
        "Shut the gate behind you.", "These terms may change."})
    body += fmt::format("<hr><p>{}</p>", rule);
  return body;
}

// Of the lotteries, by their keys.
void serveBanners(WebServer& web) {
  const std::string folder = forgedSample() + "/media/banners/";
  // The folder is listed once, so a picture added later has no path until the next start.
  for (const auto& [name, isFolder] : platform::listFolder(folder))
    web.on("/banners/" + name, [path = folder + name](const WebServer::Request&) {
      // A file that can no longer be read gives an empty body, not an error.
      return WebServer::Reply{.body = platform::readFile(path).value_or(""),
                              .headers = {{"Content-Type", "image/png"}}};
    });
}

}  // namespace

void servePages(WebServer& web) {
  serveBanners(web);
  serve(web, "wheels", page("The wheels", "<p>Mirelle has built them all herself, and oils them every morning.</p>"));
  serveCampaignCheck(web);
  serve(web, "terms", page("Welcome to the valley", terms()));
  serve(web, "notice", page("Wolves in the wood", "<p>They have been seen near the bridge. Take somebody along.</p>"));
  serve(web, "inquiry", page("Questions", "<p>Nobody reads the sample's letters.</p>"));
  serve(web, "account", page("Your account", "<p>It is kept where the game runs, and nobody asks for your name.</p>"));
  serve(web, "board",
        page("The players' board", "<p>Maud: Has anybody seen the brook?</p><p>Bo: It went that way.</p>"));
  serve(web, "manual", page("Manual", "<p>Tap the ground to walk, and a monster to fight it.</p>"));
  // From /pages/news the relative location leads to /pages/notice.
  serve(web, "news", {.status = 302, .headers = {{"Location", "notice"}}});
  serve(web, "village.png",
        {.body = platform::readFile(forgedSample() + "/install/slides/village.png").value_or(""),
         .headers = {{"Content-Type", "image/png"}}});
}

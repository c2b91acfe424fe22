#pragma once

#include "server/web_server.h"

// What can become of an answer of the web API, for WebServer::next.
struct WebFailure {
  const char* name;
  void (*spoil)(WebServer::Reply&);
};

inline constexpr WebFailure FAILURES[] = {
    {"refused", [](WebServer::Reply& reply) { reply.status = 503; }},
    {"cut off", [](WebServer::Reply& reply) { reply.end = WebServer::Reply::Cut; }},
    {"no JSON", [](WebServer::Reply& reply) { reply.body = "<html>Sign in to this network</html>"; }},
    {"members missing", [](WebServer::Reply& reply) { reply.body = R"({"code": "000"})"; }},
    {"unknown code", [](WebServer::Reply& reply) { reply.body = R"({"code": "777"})"; }},
};

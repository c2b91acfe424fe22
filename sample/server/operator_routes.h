#pragma once

#include <functional>
#include <string>

class GameServer;
class WebServer;

// The web API's side of the operator's login. There is no operator here: whoever posts a viewer_id of digits to
// /api/auth/get_nuv_credential gets its token, which holds until the next. A viewer without an account begins as `new`.
// The result tells whether a token is a viewer's.
using OperatorProof = std::function<bool(const std::string& viewer, const std::string& token)>;
OperatorProof serveOperator(WebServer& web, GameServer& game);

#pragma once

// The codes with which the sample server refuses. Each has a row of ErrorMessageInfo in
// sample/asset/tables/messages.xml.
enum Refusal : int {
  WRONG_VERSION = -32001,
  UNKNOWN_KEY_OR_PASSWORD = -32002,
  LOGGED_IN_ELSEWHERE = -32003,
};

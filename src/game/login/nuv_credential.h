#pragma once

#include <optional>
#include <string>
#include <string_view>

// The game server's answer to the operator's login kit, which hands it on as text:
//   {"code":"000","payload":{"viewer_Id":"--1234","onetime_token":"t"}}
// It is read by position, as the server expects: no blanks, this order, and two characters before the id.
struct NuvCredential {
  std::string code, viewerId, oneTimeToken;

  // None when the text lacks the code, or with "000" one of the two values.
  static std::optional<NuvCredential> read(std::string_view text);
};

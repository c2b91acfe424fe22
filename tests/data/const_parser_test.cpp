/*
 * Loads JSON text into the global constants of kv_ConstVars and kv_ConstTIDs and checks which
 * values each constant takes. A list of kv_Constant entries links every name in the JSON to a
 * typed pointer, and some entries add a check of their own in accepts. The tests share these
 * globals and mostly leave them changed. The last test overwrites nearly all of them, so tests
 * that expect built-in values rely on running before it.
 */
#include "data/constants/const_parser.h"

#include <gtest/gtest.h>

#include <cmath>
#include <nlohmann/json.hpp>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"

namespace {

bool loadVars(std::string_view json) { return kv_ConstParser::LoadFromBuffer(kv_ConstParser::Vars(), json); }

TEST(ConstParser, ConvertsEachValueToTheKindOfItsConstant) {
  // Fractions are cut toward zero, 4294967295 wraps to -1 in 32 bits, and 1e300, which no int can
  // hold, gives 0. Text is read as a number where it is one.
  const std::pair<const char*, int> numbers[] = {{"30.9", 30}, {"-1.9", -1},   {"4294967295", -1},
                                                 {"1e300", 0}, {"\"30\"", 30}, {"\"abc\"", 0},
                                                 {"true", 1},  {"false", 0},   {"null", 0}};
  for (auto [value, expected] : numbers) {
    // No case expects 24, so a load that leaves the constant alone fails, even where 0 is
    // expected.
    kv_ConstVars::DEFAULT_FRAMERATE = 24;
    EXPECT_TRUE(loadVars(std::string("{\"DEFAULT_FRAMERATE\": ") + value + "}"));
    EXPECT_EQ(kv_ConstVars::DEFAULT_FRAMERATE, expected) << value;
  }
  // The kind of the constant decides: text that is no number gives NaN here but 0 in an int, and a
  // text constant takes the JSON value as it is spelled.
  loadVars(R"({"INSTANTENTITYMANAGER_UID_INVISIBLE_INSTANT": 4294967295, "DARKNESS_INTENSITY": "abc",
               "LOGIN_UI_RES": 0.5, "LAUNCHER_EXIT": null, "WEBURL_PYX": true})");
  EXPECT_EQ(kv_ConstVars::INSTANTENTITYMANAGER_UID_INVISIBLE_INSTANT, 4294967295u);
  EXPECT_TRUE(std::isnan(kv_ConstVars::DARKNESS_INTENSITY));
  EXPECT_EQ(kv_ConstVars::LOGIN_UI_RES, "0.5");
  EXPECT_EQ(kv_ConstVars::LAUNCHER_EXIT, "");
  EXPECT_EQ(kv_ConstVars::WEBURL_PYX, "true");
}

TEST(ConstParser, WhatNoConstantTakesLeavesTheOthersToBeRead) {
  // Names match by exact case, an array fits no constant, and the unknown NOBODY is passed over.
  // None of this makes the load fail, and the entries after them still count.
  EXPECT_TRUE(loadVars(R"({"MAX_STAMINA": 5, "socketheartbeat_timer": 1, "CHATTINGMGR_MAX": [1], "NOBODY": 1,
                           "__COMMENT": "tuned", "WORLDMAP_FRICTION": 7})"));
  EXPECT_EQ(kv_ConstVars::MAX_STAMINA, 999);
  EXPECT_EQ(kv_ConstVars::SOCKETHEARTBEAT_TIMER, 15000);
  EXPECT_EQ(kv_ConstVars::CHATTINGMGR_MAX, 100);
  EXPECT_EQ(kv_ConstVars::COMMENT_, "tuned");
  EXPECT_EQ(kv_ConstVars::WORLDMAP_FRICTION, 7);
}

TEST(ConstParser, ABrokenFileChangesNothing) {
  const int before = kv_ConstVars::WORLDMAP_FRICTION;
  // In turn: no object at the top, an object cut short, bytes that are not UTF-8, and text after
  // the end. An empty buffer, below, counts as success instead.
  for (const char* broken : {"[1]", "{\"WORLDMAP_FRICTION\": 7", "\xFF\xFE", "{\"WORLDMAP_FRICTION\": 7} x"})
    EXPECT_FALSE(loadVars(broken)) << broken;
  EXPECT_TRUE(loadVars(""));
  EXPECT_EQ(kv_ConstVars::WORLDMAP_FRICTION, before);
}

// Whoever can change the file reaches neither the player's files nor another server.
TEST(ConstParser, NamesOfFilesAndPartsOfAddressesStayThat) {
  const struct {
    const char* name;
    // A reference to the live global, so it shows what the latest load did.
    const std::string& constant;
    const char* good;
    // Each of these would leave the folder, or change the host, port or scheme once joined to the
    // rest of an address.
    std::vector<std::string> bad;
  } cases[] = {
      {"LOGINHELPER_FILE_NAME_LOGIN_INFO",
       kv_ConstVars::LOGINHELPER_FILE_NAME_LOGIN_INFO,
       "session.info",
       {"../../.profile", "/etc/passwd", "a/b", "..\\b", "..", "a\nb", ""}},
      {"MAINTENANCE", kv_ConstVars::MAINTENANCE, "/status?v=2", {"@evil.example/x?", ".evil.example/x", ":81/x", ""}},
      {"DUNNETHELPER_WEBSOCKET_SCHEME",
       kv_ConstVars::DUNNETHELPER_WEBSOCKET_SCHEME,
       "wss://",
       {"ws://evil.example:80/x?", "wss://x", "http://", ""}},
  };
  for (const auto& [name, constant, good, bad] : cases) {
    for (const std::string& text : bad) {
      const std::string before = constant;
      // A refused value does not fail the load; only the constant shows the refusal.
      EXPECT_TRUE(loadVars(nlohmann::json{{name, text}}.dump()));
      EXPECT_EQ(constant, before) << name;
    }
    loadVars(nlohmann::json{{name, good}}.dump());
    EXPECT_EQ(constant, good);
  }
  // Guards constants added later: one whose text starts with a slash, other than a /media/ path,
  // needs a check in accepts.
  for (const kv_Constant& constant : kv_ConstParser::Vars()) {
    const auto* const text = std::get_if<std::string*>(&constant.value);
    const bool isWebPath = text && (*text)->starts_with('/') && !(*text)->starts_with("/media/");
    EXPECT_TRUE(!isWebPath || constant.accepts) << constant.name << " must only take what begins with a slash";
  }
}

// Turns whatever a constant points to into a double, so that one comparison serves all kinds. Text
// prefers the plain overload to the template. Fixed gives 0, which is also the fallback for a name
// absent from the JSON.
struct Read {
  double operator()(kv_Constant::Fixed) const { return 0; }
  double operator()(const std::string* text) const { return std::stod(*text); }
  double operator()(const auto* value) const { return *value; }
};

TEST(ConstParser, AFileCanNameEveryConstant) {
  nlohmann::json vars, tids;
  // Each name gets its own number, so a value that lands in the wrong constant shows. The
  // variables get 1001 to 2111 and the TIDs go on from 2112.
  int number = 1000;
  for (const kv_Constant& constant : kv_ConstParser::Vars())
    if (!std::holds_alternative<kv_Constant::Fixed>(constant.value) && !constant.accepts)
      vars[std::string(constant.name)] = ++number;
  for (const kv_Constant& constant : kv_ConstParser::TIDs()) tids[std::string(constant.name)] = ++number;
  // A JSON object holds a name once, so a name listed twice lowers these counts just as a lost
  // entry does.
  EXPECT_EQ(vars.size(), 1111u);
  EXPECT_EQ(tids.size(), 477u);
  loadVars(vars.dump());
  kv_ConstParser::LoadFromBuffer(kv_ConstParser::TIDs(), tids.dump());

  for (auto [constants, file] : {std::pair(kv_ConstParser::Vars(), &vars), {kv_ConstParser::TIDs(), &tids}})
    for (const kv_Constant& constant : constants)
      if (!constant.accepts)
        EXPECT_EQ(std::visit(Read(), constant.value), file->value(std::string(constant.name), 0)) << constant.name;
  // Twelve names stand in both, each with a value of its own.
  EXPECT_EQ(std::uint32_t(kv_ConstVars::ITEMDETAIL_VIEW_HAIR), vars["ITEMDETAIL_VIEW_HAIR"]);
  EXPECT_EQ(kv_ConstTIDs::ITEMDETAIL_VIEW_HAIR, tids["ITEMDETAIL_VIEW_HAIR"]);
}

}  // namespace

/*
 * Checks that a web answer can be read without testing each step: a member of an unexpected kind,
 * a missing one or unreadable text gives an empty or absent value instead of a failure. Values and
 * items stay usable after the answer they came from is gone.
 */
#include "protocol/web_answer.h"

#include <gtest/gtest.h>

namespace {

TEST(WebAnswer, ReadsAMemberOfWhateverKind) {
  // Numbers lose their fraction towards zero, so -2.75 gives -2. 4294967301 is 2^32 + 5, and the
  // low 32 bits leave 5. The number 0 counts as absent, but the text "0" as present.
  const struct {
    std::string json, text;
    int integer;
    bool isPresent;
  } cases[] = {
      {"7", "7", 7, true},
      {R"("7")", "7", 7, true},
      {"-2.75", "-2.75", -2, true},
      {R"("12.9")", "12.9", 12, true},
      {"4294967301", "4294967301", 5, true},
      {R"("abc")", "abc", 0, true},
      {R"("0")", "0", 0, true},
      {"0", "0", 0, false},
      {R"("")", "", 0, false},
      {"null", "", 0, false},
      {"false", "false", 0, false},
      {"{}", "", 0, true},
      {"[]", "", 0, true},
  };
  for (const auto& [json, text, integer, isPresent] : cases) {
    const kv_WebValue value = kv_WebAnswer(R"({"payload": {"x": )" + json + "}}").payload()["x"];
    EXPECT_EQ(value.text(), text) << json;
    EXPECT_EQ(value.integer(), integer) << json;
    EXPECT_EQ(value.isPresent(), isPresent) << json;
    EXPECT_FALSE(value["deeper"]["still"].isPresent()) << json;
    EXPECT_TRUE(value.items().empty()) << json;
  }
}

TEST(WebAnswer, OnlyAnObjectIsReadable) {
  // The last two are valid JSON, yet have no object at the top.
  for (const char* text : {"", "<html>", R"({"code": "000")", R"(["000"])", R"("000")"}) {
    const kv_WebAnswer answer(text);
    EXPECT_FALSE(answer.isReadable() || answer.succeeded() || answer.payload().isPresent()) << text;
  }
}

TEST(WebAnswer, ItemsOutliveTheAnswerAndKeepBrokenEscapes) {
  // "%E3%81" lacks the third byte of its UTF-8 character, so it stays as written, like the lone
  // percent sign.
  const auto items = kv_WebAnswer(R"({"payload": ["a%20b", "100%", "%E3%81"]})").payload().items();
  ASSERT_EQ(items.size(), 3u);
  EXPECT_EQ(items[0].decoded() + items[1].decoded() + items[2].decoded(), "a b100%%E3%81");
}

}  // namespace

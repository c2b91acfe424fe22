/*
 * Checks that JSON nested beyond the limit, like broken JSON, gives a discarded value, while
 * brackets inside a string don't count.
 */
#include "base/text/json.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

namespace {

TEST(Json, RefusesWhatIsNestedTooDeep) {
  const auto nested = [](std::size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
  EXPECT_TRUE(kv_ParseJson(nested(kv_MAX_JSON_DEPTH)).is_array());
  // The escaped quote must not end the string, or the brackets after it would count.
  EXPECT_TRUE(kv_ParseJson("[\"\\\"" + nested(100) + "\"]").is_array());  // in a text they are letters
  for (const std::string& text :
       {nested(kv_MAX_JSON_DEPTH + 1), "{\"a\\\\\":" + nested(100'000) + "}", std::string("{")})
    EXPECT_TRUE(kv_ParseJson(text).is_discarded()) << text.size();
}

}  // namespace

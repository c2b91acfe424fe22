/*
 * Loads groups of patterns from XML and checks which groups accept a path. DeserializeXMLs fills a
 * filter, Test applies its patterns and SerializeXMLs writes it back. The pattern class beneath is
 * then tested directly with bad, Unicode and damaged input.
 */
#include "base/text/reg_exp_filter.h"

#include <gtest/gtest.h>

#include <pugixml.hpp>

namespace {

// The patterns marked AND must match together, and where others are present at least one of those
// must match too; the mark "?" counts like OR. In Mixed, "axc" passes by ^a and c, "ax" lacks b or
// c, and "xb" fails ^a.
TEST(RegExpFilter, SortsPathsAsItsDocumentSays) {
  pugi::xml_document document;
  ASSERT_TRUE(document.load_string(R"(<kv><atlas_config>
      <regexpgroup key="None"> <regexp pattern="\.(atf|mask)$" options="i" OP="AND"/> </regexpgroup>
      <regexpgroup key="Icon"> <regexp pattern="^icon/" options="i" OP="OR"/>
                               <regexp pattern="^ui/.*badge" options="" OP="OR"/> </regexpgroup>
      <regexpgroup key="Mixed"> <regexp pattern="^a" options="" OP="AND"/> <regexp pattern="b" options="" OP="OR"/>
                                <regexp pattern="c" options="" OP="?"/> </regexpgroup>
      <regexpgroup/>
    </atlas_config></kv>)"));
  std::vector<kv_RegExpFilter> filters;
  for (auto group : document.first_child().first_child()) filters.emplace_back().DeserializeXMLs(group);
  const auto accepting = [&](std::string_view path) {
    std::string keys;
    for (auto& filter : filters)
      if (filter.Test(path)) keys += filter.Key() + ";";
    // A group without a key would add a bare ";" if it accepted a path, so the expected texts also
    // show that the empty group accepts nothing.
    return keys;
  };
  const struct {
    const char *path, *accepting;
  } cases[] = {
      {"Icon/Sword.png", "Icon;"},
      {"icon/sword.ATF", "None;Icon;"},
      {"ui/new_badge.png", "Icon;"},
      {"UI/new_badge.png", ""},
      {"map/icon/tree.png", ""},
      {"ab", "Mixed;"},
      {"xb", ""},
      {"axc", "Mixed;"},
      {"ax", ""},
      {"", ""},
  };
  for (auto& c : cases) EXPECT_EQ(accepting(c.path), c.accepting) << c.path;

  pugi::xml_document written;
  auto root = written.append_child("group");
  EXPECT_TRUE(filters[1].SerializeXMLs(root));
  kv_RegExpFilter again;
  EXPECT_TRUE(again.DeserializeXMLs(root));
  EXPECT_EQ(again.Key(), "Icon");
  // "ICON/a" passes just if the option i survived the round trip, and "ui/badge" just if the
  // second pattern did.
  EXPECT_TRUE(again.Test("ICON/a") && again.Test("ui/badge") && !again.Test("ui/"));
}

TEST(RegExpFilter, BadPatternMatchesNothing) {
  const platform::Pattern bad("a(b", "i");
  EXPECT_FALSE(bad.ok() || bad.matches("a(b") || bad.matches("ab"));
  // The dot has to take a whole character here, not one of its three bytes.
  EXPECT_TRUE(platform::Pattern("^\\u6f22.$").matches("漢字"));
  // The end mark does not match in front of a closing line break.
  EXPECT_FALSE(platform::Pattern("a$").matches("a\n"));
  // Bytes that are not valid UTF-8 may give either answer; the call just has to return.
  platform::Pattern("a").matches("\xFF\xC3");
}

}  // namespace

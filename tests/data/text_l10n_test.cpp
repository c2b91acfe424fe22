/*
 * Covers the texts that kv_TextL10N keeps by id: loading them from XML and from binary, looking
 * them up, filling in values, and writing them back as binary. Loads add to one another, and the
 * form of the source decides whether a repeated id is ignored or replaced. The last test checks
 * the path of pictures, which depends on the static NationCode.
 */
#include "data/text_l10n.h"

#include <gtest/gtest.h>

#include <pugixml.hpp>
#include <utility>

#include "base/bytes.h"

namespace {

void readXml(kv_TextL10N& texts, const char* document) {
  pugi::xml_document parsed;
  // A failed ASSERT leaves only this helper, not the test that called it.
  ASSERT_TRUE(parsed.load_string(document));
  texts.DeserializeXMLs(parsed.document_element());
}

// One row: the count, the id twice, a flag and the text.
std::string binaryBody(std::uint32_t id, std::string_view text) {
  kv_ByteWriter out;
  out.u32(1), out.u32(id), out.u32(id);
  out.flag(true);
  out.text(text);
  return out.bytes;
}

TEST(TextL10N, MissingIdsShowThemselves) {
  kv_TextL10N texts;
  texts.DeserializeBinarys(binaryBody(0, "nobody asks for it"));
  // Id 0 means no text, even though a row with that id exists and GetInfo returns it.
  EXPECT_EQ(texts.Get(0), "");
  EXPECT_EQ(texts.GetFormat(0, 1), "");
  EXPECT_EQ(texts.GetInfo(0)->m_Text, "nobody asks for it");
  EXPECT_EQ(texts.Get(123), "TID 123");
  EXPECT_EQ(texts.GetFormat(123, 5), "TID 123");
  EXPECT_EQ(texts.Get(std::uint32_t(-1)), "TID 4294967295");
  EXPECT_EQ(texts.GetInfo(123), nullptr);
}

TEST(TextL10N, TheFirstXmlRowStandsAndABinaryRowReplacesIt) {
  kv_TextL10N texts;
  readXml(texts, "<All><a Key='5' Text='first'/><a Key='5' Text='second'/><a Text='no id'/></All>");
  // The first row for 5 also stands against a later document, while 6 is new and gets added.
  readXml(texts, "<All><a Key='5' Text='third'/><a Key='6' Text='six'/></All>");
  EXPECT_EQ(texts.Get(5), "first");
  EXPECT_TRUE(texts.DeserializeBinarys(binaryBody(5, "binary")));
  EXPECT_EQ(texts.Get(5), "binary");
  EXPECT_EQ(texts.Get(6), "six");
}

TEST(TextL10N, OnlyMarkupCanBeHtml) {
  kv_TextL10N texts;
  // The mark survives only where the text has markup. An empty text loses it, but row 4, which has
  // no Text at all, keeps it.
  readXml(texts, R"(<All><a Key='1' IsHTML='true' Text='&lt;b>x'/><a Key='2' Text='plain' IsHTML='true'/>
                    <a Key='3' IsHTML='true' Text=''/><a Key='4' IsHTML='true'/><a Key='5' Text='&lt;b>x'/></All>)");
  const bool expected[] = {true, false, false, true, false};
  for (std::uint32_t id = 1; id <= 5; ++id) EXPECT_EQ(texts.GetInfo(id)->m_bHtml, expected[id - 1]) << id;
}

TEST(TextL10N, ACutOffBodyKeepsTheRowsBeforeTheCut) {
  kv_TextL10N source;
  readXml(source, "<All><a Key='1' Text='one'/><a Key='2' Text='two'/></All>");
  const std::string body = source.SerializeBinarys();
  for (std::size_t size = 0; size < body.size(); ++size) {
    kv_TextL10N texts;
    EXPECT_FALSE(texts.DeserializeBinarys(body.substr(0, size))) << size;
    EXPECT_EQ(texts.GetInfo(2), nullptr);
    // The first row is complete after 18 bytes: 4 for the count, 11 for the row's fixed part and 3
    // for "one".
    EXPECT_EQ(texts.GetInfo(1) != nullptr, size >= 4 + 11 + 3) << size;
  }
  kv_TextL10N texts;
  // Claims 4294967295 rows and holds none.
  EXPECT_FALSE(texts.DeserializeBinarys("\xFF\xFF\xFF\xFF"));
  EXPECT_TRUE(texts.DeserializeBinarys(body));
  EXPECT_EQ(texts.SerializeBinarys(), body);
}

TEST(TextL10N, ValuesFillTheirPlacesInOnePass) {
  const struct {
    const char *text, *expected;
  } cases[] = {{"{0} of {1}", "{1} of 10"},
               {"{0}{0}", "{1}{1}"},
               {"{2} {10} {01} {x} {", "{2} {10} {01} {x} {"},
               {"{{1}}", "{10}"},
               {"{", "{"},
               {"", ""},
               {"{1}: {99999999999999999999}", "10: {99999999999999999999}"}};
  for (auto [text, expected] : cases) {
    kv_TextL10N texts;
    texts.DeserializeBinarys(binaryBody(7, text));
    // The first value looks like a place itself and must not be filled again: "{0} of {1}" gives
    // "{1} of 10". Places without a value, such as {2} or {01}, stay as written.
    EXPECT_EQ(texts.GetFormat(7, "{1}", 10), expected);
  }
}

TEST(TextL10N, PicturesWithWritingFollowTheLanguage) {
  // Static, so the old code is put back at the end.
  const std::string before = std::exchange(kv_TextL10N::NationCode, "eng");
  EXPECT_EQ(qd_LocalizeHelper::FindImageFontURL("wood.png"), "l10n/resource/eng/imagefont/wood.png");
  // Only a bare file name is led to the folder of the language; empty text, None and a full path
  // come back unchanged.
  for (const char* name : {"", "None", "media/ui/wood.png"}) EXPECT_EQ(qd_LocalizeHelper::FindImageFontURL(name), name);
  kv_TextL10N::NationCode = before;
}

}  // namespace

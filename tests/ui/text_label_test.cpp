/*
 * Checks how a text label reads and writes its XML and binary forms, how its default format comes
 * about and which misses it reports. read and readBytes build a label, or give null when it
 * refuses the input; xmlOf and bytesOf turn one back into something to compare. The text table and
 * the forced default font are static state, so a test that changes one of them puts it back before
 * it ends.
 */
#include "ui/text/text_label.h"

#include <gtest/gtest.h>

#include <pugixml.hpp>
#include <sstream>

#include "base/bytes.h"
#include "base/misses.h"
#include "data/text_l10n.h"
#include "support/stages/resource_stage.h"
#include "ui/core/control_factory.h"

namespace {

// Joins all notices into one string, so that a comparison also catches a notice too many or in the
// wrong order.
struct Misses : kv_IBase {
  Misses() { kv_Misses::notices().add<&Misses::note>(kv_Misses::MISSED, this); }
  void note(kv_MissKind kind, const std::string& name) {
    text += std::string(kv_Misses::toString(kind)) + ' ' + name + ';';
  }
  std::string text;
};

// The attributes are pasted into the tag as they are, so values need single or double quotes of
// their own and escaped markup.
kv_Ref<kv_TextLabel> read(const std::string& attributes, const std::string& children = "") {
  pugi::xml_document document;
  document.load_string(("<Component type='LABEL' " + attributes + ">" + children + "</Component>").c_str());
  const auto label = kv_ControlFactory::Create<kv_TextLabel>();
  return label->DeserializeXMLs(document.first_child(), kv_CoreControl::CurrentVersion) ? label : nullptr;
}

std::string xmlOf(kv_TextLabel& label) {
  pugi::xml_document document;
  label.SerializeXMLs(document.append_child("Component"));
  std::ostringstream text;
  document.print(text, "", pugi::format_raw);
  return text.str();
}

std::string bytesOf(kv_TextLabel& label) {
  kv_ByteWriter out;
  label.SerializeBinarys(out);
  return out.bytes;
}

kv_Ref<kv_TextLabel> readBytes(std::string_view bytes) {
  kv_ByteReader in(bytes);
  const auto label = kv_ControlFactory::Create<kv_TextLabel>();
  return label->DeserializeBinarys(in, kv_CoreControl::CurrentVersion) ? label : nullptr;
}

TEST(TextLabel, ReadsBackAlikeInBothForms) {
  // The values are chosen to come back changed: 'True' with a capital is written as false, 0x10 as
  // 16, a margin of 2.5 as 2, and an indent of 0 not at all. An unknown alignment such as 'odd' is
  // kept as text.
  const auto label = read(
      "text_halign='CENTER' text_valign='odd' text_wordwrap='true' text_background='True' text_backgroundcolor='0x10' "
      "text_sx='0.5' text_ellipsis='true' textid='-1'",
      "<textformat fontalias='nofont' size='20' color='0xFFFFFF' align='left' bold='false' leftmargin='2.5' "
      "indent='0'/>"
      "<textformat fontalias='subfont01' size='9' color='1' align='right'/>"
      "<filter type='GlowFilter' blur_x='3' blur_y='4' strength='8' quality='2' inner='true' color='5' alpha='0.5'/>"
      "<gradient from='1' to='2' angle='45'/>");
  ASSERT_TRUE(label);
  // The first textformat is the default one. Its unknown alias resolves to "global", yet the XML
  // below must still carry "nofont".
  EXPECT_EQ(label->DefaultFormat().size, 20);
  EXPECT_EQ(label->DefaultFormat().fontAlias(), "global");
  const std::string xml = xmlOf(*label), bytes = bytesOf(*label);
  for (
      const char* piece :
      {R"(text_valign="odd" text_halign="CENTER" text_wordwrap="true" text_background="false" )"
       R"(text_backgroundcolor="16" text_displayaspassword="false" text_sx="0.5" text_sy="1" text_ellipsis="true" )"
       R"(textid="-1")",
       R"(<textformat fontalias="nofont" size="20" color="16777215" align="left" bold="true" leftmargin="2"/>)"
       R"(<textformat fontalias="subfont01" size="9" color="1" align="right"/>)"
       R"(<filter type="GlowFilter" blur_x="3" blur_y="4" strength="8" quality="2" inner="true" color="5" alpha="0.5"/>)"
       R"(<gradient from="1" to="2" angle="45"/>)"})
    EXPECT_NE(xml.find(piece), xml.npos) << xml;

  const auto copy = readBytes(bytes);
  ASSERT_TRUE(copy);
  // Compares from text_valign on, so differences in what is written before it do not count.
  const auto ownPart = [](const std::string& text) { return text.substr(text.find("text_valign")); };
  EXPECT_EQ(ownPart(xmlOf(*copy)), ownPart(xml));
  // Each shorter piece of the bytes, the empty one included, must be refused instead of giving a
  // half-filled label.
  for (std::size_t size = 0; size < bytes.size(); ++size) ASSERT_FALSE(readBytes(bytes.substr(0, size))) << size;
  // The new name is as long as the old one, so nothing but the filter's type is wrong in these
  // bytes.
  EXPECT_FALSE(readBytes(std::string(bytes).replace(bytes.find("Glow"), 4, "Blur")));
  EXPECT_FALSE(read("", "<filter type='BlurFilter'/>"));
}

TEST(TextLabel, AttributesChangeTheDefaultFormatAndAreNotWritten) {
  const auto label =
      read("font_size='31' text_italic='true' text_halign='justify'", "<textformat size='20' color='7'/>");
  // The attribute's 31 wins over the format's 20, while the colour 7, which no attribute names,
  // stays.
  const platform::TextFormat expected{.size = 31, .color = 7, .italic = true};
  EXPECT_EQ(label->Field().format(), expected);
  EXPECT_EQ(label->textHAlign(), "left");
  EXPECT_EQ(xmlOf(*label).find("font_size"), std::string::npos);
}

TEST(TextLabel, AFormatKeepsTheFontThatItGot) {
  const kv_TextFormat before;
  kv_FontMgr::ForceUsingDefaultFont = true;
  kv_TextFormat copy;
  // The copy is made while the default font is forced and is asked after that has ended: it must
  // still answer "_sans".
  copy.CopyFrom(before);
  kv_FontMgr::ForceUsingDefaultFont = false;
  EXPECT_TRUE(before.isEmbed());
  EXPECT_EQ(copy.font(), "_sans");
}

TEST(TextLabel, ARowsHtmlFlagEndsWithItsText) {
  pugi::xml_document document;
  document.load_string("<Texts><Row Key='5' IsHTML='true' Text='&lt;b>bold'/></Texts>");
  kv_TextL10N::INST().DeserializeXMLs(document.first_child());
  const auto misses = kv_Make<Misses>();
  const auto label = kv_ControlFactory::Create<kv_TextLabel>();
  // 5 has a row with HTML, so its tag vanishes. 6 has none: it is reported and the old text stays.
  // 0 keeps the text too, but without a report.
  for (const int id : {5, 6, 0}) {
    label->setTextTID(id);
    EXPECT_EQ(label->Field().text(), "bold");
  }
  EXPECT_EQ(misses->text, "text 6;");
  label->setText("<i>\r\nname");
  EXPECT_EQ(label->Field().text(), "<i>\nname");

  // A flag set by hand survives setText, unlike the one that came with a row; the id -1 then
  // clears both flag and text.
  label->textGraphic().setIsHtmlText(true);
  label->setText("<i>meant");
  EXPECT_EQ(label->Field().text(), "meant");
  label->setTextTID(-1);
  EXPECT_FALSE(label->textGraphic().IsHtmlText() || !label->text().empty());
  kv_TextL10N::INST().dispose();
}

TEST(TextLabel, TellsOnceOfADrawnTextThatDoesNotFit) {
  ResourceStage stage({});
  const auto misses = kv_Make<Misses>();
  const auto label = kv_ControlFactory::Create<kv_TextLabel>();
  label->setHeight(20);
  for (const char* text : {"fits", "two\nlines", "a line that is much too long for it", ""})
    for (const bool ellipsis : {false, true}) {
      label->setText(text);
      label->textGraphic().setTextEllipsis(ellipsis);
      for (int frame = 0; frame < 2; ++frame) label->Render(*stage.renderer);
      // Two frames are drawn but one notice is expected. "fits" has four characters and the empty
      // text none, so the length test picks out the two texts that are too big.
      EXPECT_EQ(std::exchange(misses->text, ""), std::strlen(text) > 4 ? "label " + std::string(text) + ';' : "");
    }
}

}  // namespace

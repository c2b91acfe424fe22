/*
 * Checks that the binary form of a UI screen survives a round trip: XML is turned to binary, read
 * into a layer and written again, and both binaries must be equal. The screens come from the
 * forged sample, one for each control type found there. Other inputs must give an empty string.
 */
#include "forge/publishing/binary_form.h"

#include <gtest/gtest.h>

#include <map>

#include "files/content.h"
#include "forge/io.h"
#include "forge/publishing/publish.h"
#include "forged_sample.h"
#include "ui/documents/ui_document.h"
#include "ui/screens/layer_ui.h"

namespace {

// The smallest screen of the sample that has it, for each type of control.
std::map<std::string, std::string> screensByControl() {
  std::map<std::string, std::string> smallest;
  for (const auto& [key, path] : filesIn(forgedSample() + "/media/ui")) {
    if (!key.ends_with(".ui.xml")) continue;
    const std::string xml = readOrThrow(path);
    for (std::size_t at = 0; (at = xml.find("<Component type=\"", at)) != xml.npos; ++at) {
      // The size of the literal includes its closing null, hence the 1 taken off; begin is the
      // first letter of the type's name.
      const std::size_t begin = at + std::size("<Component type=\"") - 1;
      std::string& found = smallest[xml.substr(begin, xml.find('"', begin) - begin)];
      if (found.empty() || xml.size() < found.size()) found = xml;
    }
  }
  return smallest;
}

std::string readAgain(const std::string& binary) {
  const auto layer = kv_ControlFactory::Create<kv_CoreLayerUI>();
  const bool isRead = layer->Deserialize({.bytes = std::make_shared<const std::string>(binary)});
  // A failed read yields text that differs from the binary, so the comparison in the test fails.
  const std::string written = isRead ? kv_UIDocument::toBinary(*layer) : "unreadable";
  layer->dispose();
  return written;
}

TEST(BinaryForm, OfEveryKindOfControlIsReadAsItWasWritten) {
  const auto screens = screensByControl();
  EXPECT_GT(screens.size(), 12u);
  for (const auto& [control, xml] : screens) {
    const std::string binary = binaryForm("a.ui.xml", xml);
    EXPECT_LT(binary.size(), xml.size()) << control;
    // Compared inside EXPECT_TRUE, a mismatch prints the control's name without two binary
    // strings.
    EXPECT_TRUE(readAgain(binary) == binary) << control;
  }
}

TEST(BinaryForm, IsNoneOfWhatHasNoneOrIsDamaged) {
  EXPECT_EQ(binaryForm("const/const.xml", "<const/>"), "");
  EXPECT_EQ(binaryForm("a.ani.xml", "<kv>"), "");
  EXPECT_EQ(binaryForm("a.ani.xml", "<kv/>"), "");
}

}  // namespace

/*
 * Forges small text sources into material, set and equip files and reads the results back through
 * the kv_ file classes. The fixture keeps one fresh folder: forge() writes into its source part
 * and fills its media part, and read() takes from media what forge() left there, so a test has to
 * forge before it reads. Malformed sources have to end in an exception.
 */
#include <gtest/gtest.h>

#include "files/content.h"
#include "forge/format.h"
#include "fresh_folder.h"
#include "model/equip.h"
#include "platform/files.h"

namespace {

class ForgedMaterials : public testing::Test {
 protected:
  void forge(const std::string& name, const std::string& source) {
    platform::writeFile(folder.path() + "/source/" + name, source);
    forgeFolder(folder.path() + "/source", folder.path() + "/media");
  }
  template <class File>
  File read(const std::string& name) const {
    std::string message;
    const std::string path = folder.path() + "/media/" + name;
    File file;
    kv_Content content;
    // The ending picks the form: .xml goes through the parser, anything else is handed over as raw
    // bytes. A file that wasn't forged makes value() throw.
    if (name.ends_with(".xml")) content.xml = kv_ParseXml(platform::readFile(path).value(), message);
    else content.bytes = std::make_shared<std::string>(platform::readFile(path).value());
    EXPECT_EQ(file.read(content), 0) << name;
    return file;
  }
  FreshFolder folder;
};

TEST_F(ForgedMaterials, AreReadInBothForms) {
  for (const std::string end : {".xml", ".bin"}) {
    forge("materials.txt", "# parts\nmaterial a" + end +
                               " media/a.png 64 32 media/a.raw\ncell 0 0 32 32 red\ndeleted\n" + "set b" + end +
                               " media/a.mat.xml\nentry 0 0.5 1\n" + "equip c" + end +
                               "\npart hand media/b.set.xml tint FF0000 swap body\npart hat None\nhide hair\n");
    const auto material = read<kv_MaterialFile>("a" + end);
    EXPECT_EQ(material.mask, "media/a.raw");
    ASSERT_EQ(material.cells.size(), 2u);
    // The cell is 32 wide on a picture of 64, so its right edge is 32 / 64 = 0.5.
    EXPECT_EQ(material.cells[0].u1, 0.5);
    EXPECT_TRUE(material.cells[1].isDeletedMark);
    EXPECT_EQ(read<kv_MaterialSetFile>("b" + end).entries.at(0).pivot_u, 0.5);
    const auto equip = read<kv_EquipFile>("c" + end);
    ASSERT_EQ(equip.parts.size(), 2u);
    EXPECT_EQ(equip.parts[0].color, kv_ColorMatrix::tint(1, 0, 0, 1));
    EXPECT_EQ(equip.parts[0].swap + equip.hidden.at(0), "bodyhair");
  }
}

TEST_F(ForgedMaterials, SayWhichLineIsWrong) {
  // Each source holds a single mistake, such as a cell before any material or a width of 0.
  for (const std::string line : {"cell 0 0 1 1", "material a.xml a.png 0 32", "equip a.xml\npart hat", "box",
                                 "equip a.xml\npart hat None shiny", "set a.xml\nentry 1"})
    EXPECT_THROW(forge("materials.txt", line), std::runtime_error) << line;
}

TEST_F(ForgedMaterials, TextsBecomeCells) {
  forge("font.glyphs.txt", "32 FFFFFF 1 2 +\n16 FF0000 Lv");
  const auto font = read<kv_MaterialFile>("font.mat.xml");
  EXPECT_EQ(font.texture, "media/font.png");
  // The signs 1, 2 and + make three cells, and Lv stays together as the fourth.
  ASSERT_EQ(font.cells.size(), 4u);
  EXPECT_EQ(font.cells[1].x, font.cells[0].width);
}

}  // namespace

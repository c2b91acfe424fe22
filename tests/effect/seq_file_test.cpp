/*
 * Reads effect files in XML and binary form and checks the pictures their layers draw. Pictures
 * are compared as text, with one letter per cell of 8 pixels, a blank for an empty cell and a
 * slash between rows. effect() writes layers to a file and preloads it, so that a play after it
 * can draw at once, while readInto() goes to the reader without the manager.
 */
#include <set>

#include "base/pictures/bitmap_helper.h"
#include "effect/effect_args.h"
#include "effect_stage.h"
#include "files/content.h"

namespace {

int readInto(kv_SeqEffFile& file, std::string bytes, bool isXml) {
  kv_Content content;
  std::string message;
  if (isXml) content.xml = kv_ParseXml(std::move(bytes), message);
  else content.bytes = std::make_shared<std::string>(std::move(bytes));
  return file.read(content);
}

// Three cells of 8 pixels: red, green, blue.
struct SeqFile : EffectStage {
  // At 100 ms the pivot 8 puts x = 8 at column 0, in green, which is cell 1. At 200 ms the cell is
  // blue, and easeIn has gone only from 8 to about 16 on its way to 72, so it is in column 1. The
  // two keys at 300 ms make a jump: the cell, now 16 long and turned by 90 degrees, covers rows 0
  // and 1.
  static constexpr const char* CELLS = R"(
    <picture begin="100" end="500" material="cells.mat" cell="1" cells="2" cellMs="100" pivotX="8">
      <key ms="100" x="8" ease="easeIn"/><key ms="300" x="72"/><key ms="300" x="8" y="16" degrees="90" scaleX="2"/>
    </picture>)";

  SeqFile() {
    const auto picture = kv_Make<platform::Bitmap>(32, 8, false, 0);
    kv_MaterialFile material;
    material.texture = "cells.png", material.width = 32, material.height = 8;
    // 0xFF0000 shifted right by 0, 8 and 16 bits gives red, green and blue.
    for (int i = 0; i < 3; ++i)
      picture->fillRect({8 * i, 0, 8, 8}, 0xFF000000 | 0xFF0000 >> 8 * i), material.add(8 * i, 0, 8, 8);
    qd_BitmapHelper::SaveToFile(*picture, stage.path("cells.png"));
    stage.write("cells.mat", material.toBinary());
  }
  std::string effect(const std::string& name, const std::string& layers) const {
    stage.write(name + ".xml", effectXml(layers));
    return preload(name + ".xml"), name + ".xml";
  }
  // The owner is a yellow spot.
  std::string ownerShown() {
    return stage.drawn([&] {
      // Lets an owner layer's changes to the stacks reach the spot below, and takes them off at
      // the end.
      const kv_Pushed pushed;
      owner->renderEffects(*stage.renderer, BACK);
      const kv_Pushed yellow({}, kv_ColorMatrix::tint(1, 1, 0, 1));
      stage.renderer->FillRectEx(0, 8, 8, 8);
    });
  }
};

TEST_F(SeqFile, ALayerLooksTheSameInBothForms) {
  kv_SeqEffFile file;
  ASSERT_EQ(readInto(file, effectXml(CELLS), true), 0);
  stage.write("a.eff", file.toBinary()), stage.write("a.eff.xml", file.toXml());
  for (const char* path : {"a.eff", "a.eff.xml"}) {
    preload(path);
    play(owner.get(), path);
    std::string frames;
    for (int i = 0; i < 5; ++i) frames += shown() + '|', run(100);
    EXPECT_EQ(frames, "|g| b|g/g|b/b|") << path;
  }
}

TEST_F(SeqFile, TheKeyComesFirstThenTheEffectsOwnThenThePartsOrigin) {
  const auto path = effect("dot", R"(<picture end="9" width="4" height="4"><key x="4" red="0"/></picture>)");
  // The dot of 4 pixels at x = 4 becomes 8 pixels at x = 8, which is column 1. The parts origin
  // then moves the attached one by 8 and 16, to column 2 of row 2. The key takes red and the
  // effect takes green, which leaves blue.
  const kv_Matrix3D twice = kv_Matrix3D::scale(2, 2);
  const kv_ColorMatrix noGreen = kv_ColorMatrix::tint(1, 0, 1, 1);
  owner->GetArgs(BACK).m_PartsOrigin = kv_Matrix3D::translation(8, 16);
  for (const bool isAttached : {false, true})
    effects->PlayFromPath(owner.get(), path, BACK, {.matrix = &twice, .color = &noGreen, .attachParts = isAttached});
  EXPECT_EQ(ownerShown(), " b/y/  b");
}

TEST_F(SeqFile, AnOwnerLayerChangesTheOwnerAndNoOtherEffect) {
  preload(SECOND);
  const auto path =
      effect("fade", R"(<owner end="100"><key x="16" red="0"/><key ms="50" x="16" red="0" alpha="0"/></owner>)");
  owner->GetArgs(BACK).m_PartsOrigin = kv_Matrix3D::translation(8, 16);
  effects->PlayFromPath(owner.get(), path, BACK, {.attachParts = true});
  play(owner.get(), SECOND);
  // The layer moves the yellow spot by 16 and takes its red, which gives green in column 2; the
  // parts origin has no part in it. At 25 ms half of the alpha is left, at 90 none, and at 100 the
  // layer is over and the spot is back in its place.
  EXPECT_EQ(ownerShown(), "r/  g");
  run(25);
  EXPECT_EQ(ownerShown(), "r/  ?");
  run(65);
  EXPECT_EQ(ownerShown(), " r");
  run(10);
  EXPECT_EQ(ownerShown(), " r/y");

  effects->StopAll();
  effects->PlayScreenFromPath(path, DepthType::bottom, 0);
  effects->RenderScreen(*stage.renderer, DepthType::bottom);
  EXPECT_EQ(kv_ColorStack::Current(), kv_ColorMatrix::IDENTITY);
}

TEST_F(SeqFile, EachRoundShowsOneVariant) {
  play(owner.get(), effect("some", R"(<picture end="10" variants="3" material="cells.mat"/>
                                      <picture end="10" variants="28" material="cells.mat" cell="1"><key x="8"/></picture>)"),
       nullptr, true);
  std::set<std::string> seen;
  // A round that showed both layers or none would add a third picture to the set.
  for (int i = 0; i < 80; ++i) seen.insert(shown()), run(10);
  EXPECT_EQ(seen, (std::set<std::string>{"r", " g"}));
}

TEST_F(SeqFile, WhatCannotBeFails) {
  for (const char* layers :
       {"<light/>", "<owner begin='5' end='4'/>", "<owner><key ms='2'/><key ms='1'/></owner>", "<owner end='1e12'/>",
        "<owner><key x='NaN'/></owner>", "<owner><key alpha='1e300'/></owner>", "<picture cells='0' cellMs='1'/>",
        "<picture blend='Soft'/>"}) {
    kv_SeqEffFile file;
    EXPECT_LT(readInto(file, effectXml(layers), true), 0) << layers;
  }
  kv_SeqEffFile newer, older;
  EXPECT_LT(readInto(newer, effectXml("", "2.6.6"), true), 0);
  EXPECT_EQ(readInto(older, effectXml("", "2.4.0"), true), 0);
  // The XML can be read here; it is the missing material that makes the play fail.
  EXPECT_EQ(play(owner.get(), effect("bare", "<picture material='missing.mat'/>")), kv_EffectMgr::REFUSED);
}

TEST_F(SeqFile, CutFilesFailAndDamagedOnesFailOrPlay) {
  kv_SeqEffFile whole;
  ASSERT_EQ(readInto(whole, effectXml(std::string(CELLS) + "<owner end='400'><key/></owner>"), true), 0);
  const std::string bytes = whole.toBinary();
  // A shorter file must fail at any length. One with a changed byte may still be readable, and
  // then its layers have to draw at their begin, at 250 ms and at their end; what they draw is not
  // compared.
  for (std::size_t at = 0; at < bytes.size(); ++at) {
    kv_SeqEffFile cut;
    EXPECT_LT(readInto(cut, bytes.substr(0, at), false), 0) << at;
    for (const char damage : {'\x00', '\x7F', '\xFF'}) {
      kv_SeqEffFile file;
      if (readInto(file, std::string(bytes).replace(at, 1, 1, damage), false) < 0) continue;
      const kv_Pushed pushed;
      kv_EffectArgs args;
      for (const kv_SeqEff_Layer& layer : file.layers)
        for (const int ms : {layer.beginMs, 250, layer.endMs})
          args.m_CurrentMs = ms, layer.Render(*stage.renderer, args);
    }
  }
}

}  // namespace

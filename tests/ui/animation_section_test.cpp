/*
 * Checks that animations, play infos and tweeners in a layer document are read, written as XML and
 * as binary, and played by the rules. The fixture puts a section behind a fixed set of controls
 * and reads the whole into a layer. Tests then compare the written bytes or text, or move an
 * animator to a frame and look at the control's properties. Names that lead nowhere are gathered
 * in misses.
 */
#include "base/bytes.h"
#include "document_stage.h"
#include "ui/animation/animation_record.h"
#include "ui/animation/animator.h"
#include "ui/animation/keyframes.h"
#include "ui/animation/play_info.h"
#include "ui/animation/tweener.h"
#include "ui/controls/group.h"

namespace {

// The sound and the tweener are here for the byte comparison, which looks for their values in the
// stored file. The right alignment gives "box" a place other than 0, so that relative and fixed
// positions differ.
const std::string CONTROLS =
    "<Component type='GROUP' customid='box' align_h='right' sound='{s:{n:s,k:1,c:2,p:1,t:4,a:slide,d:0.5}}'>"
    "  <Component type='GROUP' customid='dot'/>"
    "  <State type='on_active'><Tweener target='Scale_Y' duration='2' transition='easeIn' src_value='1' "
    "dest_value='3'/></State></Component>";

// beginFix='0' makes the begin relative to where the control lies, and the end, which has no
// endFix, is absolute. "box" at 200 therefore slides from 210 to 20.
const std::string SECTION =
    "<Animation id='7' name='slide' owner='box'><Trigger frame='50' name='half'/>"
    "  <Object name='this'><Target name='local_x' type='tween'>"
    "    <Frame duration='100' beginFix='0' begin='10' end='20' easing='easeIn'/></Target></Object>"
    "  <Object finder='Parent'><Target name='height' type='value'><Frame duration='30' value='9'/></Target></Object>"
    "</Animation>"
    "<PlayInfo owner='box' id='7' trigger='ACTIVE' delay='5' loop='2' loopIncludeDelay='1' frame='8' speed='0.5'/>";

struct AnimationSectionTest : DocumentStage {
  // "box" lies at 200 once it is aligned.
  static kv_Ref<kv_CoreLayerUI> with(const std::string& behind) {
    return read(uiDocument("width='300'", CONTROLS, behind));
  }
  // The animation has no id and no name, and its one object is the owner itself.
  static kv_Ref<kv_CoreLayerUI> withTrack(const std::string& track) {
    return with("<Animation owner='box'><Object name='this'>" + track + "</Object></Animation>");
  }
};

TEST_F(AnimationSectionTest, TheBinaryFormIsAsStoredFilesHaveIt) {
  kv_ByteWriter out;
  // A 16-bit count goes before the things it counts: one animation, then its id, name and owner,
  // then its two objects.
  out.i16(1), out.i32(7), out.text("slide"), out.text("box"), out.i16(2);
  // An object is written as name and finder, and the one it lacks is an empty text.
  out.text("this"), out.text(""), out.i16(1), out.text("local_x"), out.text("tween"), out.i16(1);
  // The two flags are beginFix and endFix. The section leaves endFix out, and it is written as
  // true.
  out.i32(100), out.flag(false), out.flag(true), out.f32(10), out.f32(20), out.text("easeIn");
  out.text(""), out.text("Parent"), out.i16(1), out.text("height"), out.text("value"), out.i16(1);
  out.i32(30), out.flag(true), out.f32(9);
  out.i16(1), out.i32(50), out.text("half");
  out.i16(1), out.text("box"), out.i32(7), out.text(""), out.text("ACTIVE");
  out.f32(5), out.i32(2), out.flag(true), out.flag(false), out.f32(8), out.f32(0.5);
  const std::string file = binary(with(SECTION));
  // The section closes the file, so its last bytes are compared and whatever precedes them may
  // change.
  EXPECT_EQ(file.substr(file.size() - out.bytes.size()), out.bytes);

  kv_ByteWriter sounds, tweeners;
  sounds.flag(true), sounds.i32(1), sounds.text("s");
  for (const int number : {1, 2, 1, 4}) sounds.i32(number);
  sounds.text("slide"), sounds.f32(0.5);
  // The tweener's duration is stored as a whole number, and a flag goes before its source and its
  // destination value.
  tweeners.i16(1), tweeners.i16(2), tweeners.i16(1), tweeners.i32(3), tweeners.i32(2), tweeners.text("easeIn");
  tweeners.flag(true), tweeners.f32(1), tweeners.flag(true), tweeners.f32(3);
  EXPECT_NE(file.find(sounds.bytes), file.npos);
  EXPECT_NE(file.find(tweeners.bytes), file.npos);
}

TEST_F(AnimationSectionTest, ItSurvivesManySavesAndStillPlays) {
  auto layer = with(SECTION);
  const std::string firstXml = xml(layer);
  // Each pass goes through both forms, so a loss in either one shows in the XML at the end.
  for (int save = 0; save < 3; ++save) layer = read(xml(read(binary(layer))));
  EXPECT_EQ(xml(layer), firstXml);
  EXPECT_NE(firstXml.find(R"(<Frame duration="100" beginFix="0" endFix="1" begin="10" end="20" easing="easeIn" />)"),
            firstXml.npos);

  ASSERT_TRUE(first(layer).GetAnimator().GoToFrameStop(0)) << "the first animation is bound";
  // 200 from the alignment and 10 from the relative begin.
  EXPECT_EQ(first(layer).local_x(), 210) << "from where it was aligned";
  EXPECT_EQ(layer->height(), 9) << "by the finder";
}

TEST_F(AnimationSectionTest, EachAttributeHasItsOwnRule) {
  // Frame 50 of 100 is shown with "box" at 200. A plain end='40' gives 20, halfway from 0. An
  // empty endFix keeps the default, but 'true' makes the end relative: halfway from 0 to 240 is
  // 120. An unknown easing runs evenly, and a duration that is no number shows the end, 40, at
  // once. valueFix='0' gives 200 - 5 = 195, and an unknown type moves nothing.
  const struct {
    const char *type, *frame;
    int halfway;
  } cases[] = {{"tween", "duration='100' end='40'", 20},
               {"tween", "duration='100' end='40' endFix='' easing=''", 20},
               {"tween", "duration='100' end='40' endFix='true'", 120},
               {"tween", "duration='100' end='40' easing='wobbly'", 20},
               {"tween", "duration='soon' begin='1' end='40'", 40},
               {"value", "value='-5' valueFix='0'", 195},
               {"spline", "value='-5'", 200}};
  for (const auto& [type, frame, halfway] : cases) {
    const auto layer =
        withTrack(std::string("<Target name='local_x' type='") + type + "'><Frame " + frame + "/></Target>");
    first(layer).GetAnimator().GoToFrameStop(50);
    EXPECT_EQ(first(layer).local_x(), halfway) << frame;
  }

  // A play info without a trigger is filed under "UNDEFINED". Of two with the same trigger the
  // later one replaces the earlier, so the delay of 9 is gone.
  const auto layer = with("<PlayInfo loop='-0.5' speed=''/><PlayInfo trigger='A' delay='9'/><PlayInfo trigger='A'/>");
  const kv_AnimationPlayInfo &plain = layer->playInfos()->at("A"), &odd = layer->playInfos()->at("UNDEFINED");
  EXPECT_EQ(std::tuple(plain.TargetID, plain.DelayTime, plain.LoopCount, plain.PlaySpeed), std::tuple(-1, 0, 0, 1));
  // The loop count of -0.5 becomes -1, and an empty speed counts as 1.
  EXPECT_EQ(std::tuple(odd.LoopCount, odd.PlaySpeed), std::tuple(-1, 1));

  const auto fraction = withTrack("<Target name='width' type='value'><Frame duration='250.6'/></Target>");
  EXPECT_EQ(first(read(xml(fraction))).GetAnimator().BoundAnimation()->Duration, 250.6);
  // The binary form holds the duration as a 32-bit integer, so the fraction is cut off.
  EXPECT_EQ(first(read(binary(fraction))).GetAnimator().BoundAnimation()->Duration, 250);
}

TEST_F(AnimationSectionTest, WhatNamesNothingIsAMissAndDoesNothing) {
  const std::string track = "<Target name='width' type='value'><Frame/></Target>";
  const auto layer = with(
      "<Animation owner='nobody'/><PlayInfo owner='none'/><Animation>"
      "<Object name='lost' finder='width'>" +
      track +
      "</Object>"
      "<Object name='dot'><Target name='Parent.depth' type='value'><Frame/></Target></Object>"
      "</Animation>");
  layer->GetAnimator().GoToFrameStop(0);
  // "width" is a property and no control, so it fails as a finder. In "Parent.depth" the parent is
  // found and the last part is missed. The play info's owner comes last, although it stands before
  // the third animation.
  EXPECT_EQ(misses->take(), "control:nobody control:lost control:width control:depth control:none");
  EXPECT_EQ(layer->width(), 300);
}

TEST_F(AnimationSectionTest, TheWriterRefusesAnOwnerWithoutANameAndLeavesOutWhatItCannotSay) {
  const auto layer = with("");
  const std::string plain = binary(layer);
  // This animation was bound directly and not made from a record, so the file stays as it was.
  layer->GetAnimator().BindAnimation(kv_Make<kv_TweenAnimation>(-1, "", 100));
  EXPECT_EQ(binary(layer), plain);

  kv_AnimationRecord{.owner = "dot", .objects = {{.tracks = {{"width", {}}}}}}.insertInto(*layer);
  EXPECT_EQ(read(binary(layer))->FindCustomId("dot")->GetAnimator().GetAnimationCount(), 1);
  layer->FindCustomId("dot")->ClearCustomID();
  // Once "dot" has lost its name the record's owner cannot be written, and both forms come out
  // empty.
  EXPECT_EQ(binary(layer) + xml(layer), "");
}

TEST_F(AnimationSectionTest, ANestedLayerKeepsItsOwn) {
  const auto outer = kv_ControlFactory::Create<kv_CoreLayerUI>();
  outer->AddChild(with(SECTION));
  const auto again = read(binary(outer));
  // The animation stays with the inner layer's box, and the outer layer gets no animator.
  EXPECT_FALSE(again->animator());
  EXPECT_EQ(first(again).Children().at(0)->GetAnimator().GetAnimationCount(), 1);
}

TEST_F(AnimationSectionTest, ATweenerKeepsWhatEachFormCanHold) {
  const auto layer = read(uiDocument("",
                                     "<State type='normal'><Tweener target='pos_x'/></State><State type='on_deactive'>"
                                     "<Tweener target='size' duration='3'/>"
                                     "<Tweener target='OPACITY' duration='0.5' dest_value='2'/></State>"));
  const auto listed = [](const kv_Ref<kv_CoreLayerUI>& from) {
    std::string text;
    for (const auto& [state, tweeners] : from->TweenerMap())
      for (const auto& each : tweeners)
        for (const double number : {double(state), double(each->property), each->duration, each->GetDestValue()})
          text += kv_NumberText(number) + ' ';
    return text;
  };
  // Four numbers for each tweener: state, property, duration and destination. The one in the
  // normal state is dropped. "size" comes back as property -1 with its duration lost, and OPACITY
  // keeps its half second.
  EXPECT_EQ(listed(read(xml(layer))), "3 -1 0 0 3 9 0.5 2 ");
  // In binary the duration of 0.5 is cut to 0.
  EXPECT_EQ(listed(read(binary(layer))), "3 -1 0 0 3 9 0 2 ");
}

TEST_F(AnimationSectionTest, ACutOrDamagedFileFailsCleanlyOrPlays) {
  const std::string file =
      binary(with("<DataForm customid='dot' property='width' value='5'/>"
                  "<EventForm customid='dot' property='evt_click'/>" +
                  SECTION));
  // No shorter beginning of the file may pass for a whole one, not even the empty one.
  for (std::size_t length = 0; length < file.size(); ++length) ASSERT_FALSE(read(file.substr(0, length))) << length;
  // The new word is as long as the old, so the lengths still fit and the type alone is wrong.
  // Binary refuses the file for it, whereas XML lets an unknown type pass.
  EXPECT_FALSE(read(std::string(file).replace(file.find("tween"), 5, "curve")));

  for (std::size_t place = 0; place < file.size(); ++place)
    for (const char value : {'\x7F', '\xFF'}) {
      // These two values make lengths and counts huge or negative wherever they hit one. A file
      // that can still be read must also get through activation, short and long steps, and
      // disposal.
      const auto layer = read(std::string(file).replace(place, 1, 1, value));
      if (!layer) continue;
      layer->OnActive();
      for (const double elapsed : {0.05, 0.05, 9.0, 0.05}) layer->Update(elapsed);
      layer->dispose();
    }
  misses->take();
}

}  // namespace

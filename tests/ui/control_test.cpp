/*
 * Checks the base of all controls: alignment and stretching, matrices and hits, the tree of
 * children, drawing, properties by name, ids and the registry of classes. Most tests build
 * controls through kv_ControlFactory or from a small XML document and compare boxes, pixels or the
 * joined ids of children. The factory's registry and id counter are shared by the tests, so those
 * that change them reset them first or undo the change.
 */
#include "ui/core/control.h"

#include "data/enums/screen_ids.h"
#include "ui/controls/group.h"
#include "ui/core/property.h"
#include "ui_stage.h"

namespace {

using ControlTest = UiStage;

kv_Ref<kv_Group> named(std::string_view name) {
  const auto group = kv_ControlFactory::Create<kv_Group>();
  group->SetCustomID(name);
  return group;
}

// With ids of one letter, the result shows the order of the children at a glance.
std::string childrenOf(const kv_CoreControl& parent) {
  std::string names;
  for (const auto& child : parent.Children()) names += child->GetCustomID();
  return names;
}

// The position is where the pivot lies, not the upper left corner: a control of 100 aligned right
// in 640 gives 540, but 590 with pivot_x 0.5.
kv_Rectangle boxOf(const kv_CoreControl& control) {
  return {double(control.local_x()), double(control.local_y()), double(control.width()), double(control.height())};
}

TEST_F(ControlTest, AlignsInItsParentsBox) {
  // Controls are 100 by 100 unless sized. Centred in 640 gives (640 - 100) / 2 = 270, and with a
  // scale of 2 it gives 220. Side paddings of 20 and 1 narrow the room: (640 - 21 - 100) / 2 =
  // 259.5, cut to 259. A stretch whose paddings exceed the parent ends at width 0, not below. With
  // the parent's pivot at its middle, its left edge is -320 and its bottom 568, hence 568 - 100 =
  // 468.
  const struct {
    const char *parent, *control;
    kv_Rectangle box;
  } cases[] = {
      {"", "tx='7' ty='9'", {7, 9, 100, 100}},
      {"", "align_h='Left' align_v='top' padding_left='3' padding_top='4' tx='50'", {3, 4, 100, 100}},
      {"", "align_h='center' align_v='middle'", {270, 518, 100, 100}},
      {"", "align_h='center' padding_center='10' align_v='middle' padding_middle='-8'", {280, 510, 100, 100}},
      {"", "align_h='center' padding_left='20' padding_right='1'", {259, 0, 100, 100}},
      {"", "align_h='center' sx='2'", {220, 0, 100, 100}},
      {"", "align_h='right' padding_right='5' align_v='bottom' padding_bottom='6'", {535, 1030, 100, 100}},
      {"", "align_h='right' pivot_x='0.5' align_v='top' pivot_y='1'", {590, 100, 100, 100}},
      {"", "align_h='stretch_h' padding_left='10' padding_right='20' align_v='stretch_v'", {10, 0, 610, 1136}},
      {"", "align_h='stretch_h' padding_left='400' padding_right='400'", {400, 0, 0, 100}},
      {"", "align_h='left_top' align_v='left_top' tx='7' ty='9'", {7, 9, 100, 100}},
      {"", "align_h='center' width='0' pivot_x='0.5'", {320, 0, 0, 100}},
      {"pivot_x='0.5' pivot_y='0.5'", "align_h='left' align_v='bottom'", {-320, 468, 100, 100}},
  };
  for (const auto& [parent, control, box] : cases) {
    const auto layer = make(uiDocument("width='640' height='1136' " + std::string(parent),
                                       "<Component type='GROUP' " + std::string(control) + "/>"));
    EXPECT_EQ(boxOf(*layer->Children().at(0)), box) << control;
  }
}

TEST_F(ControlTest, ALayerAlignsInTheViewAndAStretchReachesDownInOneUpdate) {
  const auto layer =
      open(uiDocument("align_h='right' align_v='middle'",
                      "<Component type='GROUP' align_h='stretch_h'>"
                      "<Component type='GROUP' customid='end' width='10' align_h='right'/></Component>"));
  EXPECT_EQ(boxOf(*layer), (kv_Rectangle{300, 50, 100, 100}));
  frame();

  kv_CoreControl& end = *layer->FindCustomId("end");
  // Moved off its aligned place on purpose: a width of 100 again triggers no layout and leaves it
  // at 1. A width of 150 carries down through the stretched group in the same frame, to 150 - 10 =
  // 140.
  end.MoveTo(1, 0);
  layer->setWidth(100);
  frame();
  EXPECT_EQ(end.local_x(), 1) << "the size that it has asks for nothing";
  layer->setWidth(150);
  frame();
  EXPECT_EQ(layer->local_x(), 250);
  EXPECT_EQ(end.local_x(), 140);
}

TEST_F(ControlTest, ThePivotMovesTheBoxAndPointsPassThroughEveryMatrix) {
  const auto parent = named("parent"), child = named("child");
  // Without a parent there is no result at all.
  EXPECT_FALSE(child->LocalToGlobal({}));
  parent->AddChild(child);
  parent->MoveTo(10, 20), parent->setScale_x(2);
  child->setWidth(101), child->setHeight(40), child->setPivot_x(0.5), child->setPivot_y(0.5);
  child->Move(10.5, 3);

  // Half of 101 is 50.5, so the left edge at -50.5 goes down to -51. The left edge belongs to the
  // box and the right one, at 50, does not.
  EXPECT_EQ(child->GetLocalBound(), (kv_Rectangle{-51, -20, 101, 40}));
  EXPECT_TRUE(child->IsIn(-51, -20));
  EXPECT_FALSE(child->IsIn(50, 0));
  // A control's own position is a point in its parent's space: 10 + 2 * 10.5 = 31 and 20 + 3 = 23.
  EXPECT_EQ(child->LocalToGlobal(child->localpos()), (kv_Point{31, 23}));
  EXPECT_EQ(parent->GlobalToLocal({31, 23}), (kv_Point{10.5, 3}));

  child->setScale_x(0);
  // The half pixel that Move() kept is lost once the scale is set.
  EXPECT_EQ(child->localpos(), (kv_Point{10, 3}));
  EXPECT_FALSE(child->CheckIsPicked({10, 3}, false)) << "what is scaled to nothing is not hit";
}

TEST_F(ControlTest, TheTreeKeepsOneParentAChild) {
  const auto from = named("from"), to = named("to"), a = named("a"), b = named("b"), c = named("c");
  for (const auto& child : {a, b, c}) from->AddChild(child);
  // Refused are a child already there, null, the parent itself and an ancestor, which would close
  // a loop.
  EXPECT_FALSE(from->AddChild(a) || from->AddChild(nullptr) || from->AddChild(from) || a->AddChild(from));
  // The first child cannot go further up, nor the last further down, and a stranger cannot be
  // moved.
  EXPECT_FALSE(from->UpHierarchy(a.get()) || from->DownHierarchy(c.get()) || from->UpHierarchy(to.get()));
  EXPECT_TRUE(from->DownHierarchy(a.get()));
  EXPECT_EQ(childrenOf(*from), "bac");

  to->OnActive();
  // The children arrive after those moved before them, starting from the last: "bac" becomes
  // "cab". As the new parent is active, they are activated on arrival.
  from->RemoveChildrenTo(*to);
  EXPECT_EQ(childrenOf(*from) + '/' + childrenOf(*to), "/cab");
  EXPECT_TRUE(b->IsActivated());
  EXPECT_EQ(b->order, 2);

  a->dispose();
  EXPECT_FALSE(to->AddChild(a));  // its hooks would run again
  EXPECT_EQ(childrenOf(*to), "cb");
  to->dispose();
  // The test still holds a reference, but disposing of the parent ends its children and takes them
  // out of the registry.
  EXPECT_TRUE(b->IsGone());
  EXPECT_FALSE(kv_ControlFactory::FindControlInst(b->GetID()));
}

TEST_F(ControlTest, DrawsInOrderUnderTheMatricesAndColoursOfItsAncestors) {
  const auto layer = open(uiDocument(
      "tx='100'",
      "<Component type='COLORPANEL' fill_color='0xFFFF0000' width='40' height='40'/>"
      "<Component type='GROUP' customid='tinted' tx='30' sx='2' pivot_x='1'>"
      "  <Component type='COLORPANEL' fill_color='0xFF00FFFF' width='10' height='10' pivot_x='0.5'/></Component>"
      "<Component type='GROUP' visible='false'><Component type='COLORPANEL'/></Component>"));
  layer->FindCustomId("tinted")->setProperty("LocalColor.MB", 0);

  // The group lies at 100 + 30 and doubles the panel's -5 to 5, so the panel covers 120 to 139.
  // The group's own pivot does not shift its children. With MB at 0 the cyan comes out green.
  const auto shown = picture();
  EXPECT_EQ(shown->pixel(119, 5), 0xFFFF0000);
  EXPECT_EQ(shown->pixel(120, 5), 0xFF00FF00);
  EXPECT_EQ(shown->pixel(139, 5), 0xFF00FF00);
  EXPECT_EQ(shown->pixel(140, 5), 0xFF000000);
}

struct Meter : kv_Group {
  const kv_PropertyTable& properties() const override {
    // Built once and extends the table of kv_Group. Naming "width" again replaces the inherited
    // entry, and as fixed() has no setter the property becomes read-only.
    static const kv_PropertyTable table(
        kv_Group::properties(), {kv_Property::of<&Meter::caption>("caption"), kv_Property::of<&Meter::fixed>("width"),
                                 kv_Property::method<&Meter::handle>("handle")});
    return table;
  }
  int fixed() const { return 7; }
  bool handle(std::string_view argument) { return argument == "12"; }
  std::string caption;
};

TEST_F(ControlTest, PropertiesAreFoundByNameAndTakeAnyKindOfValue) {
  const auto meter = kv_ControlFactory::Create<Meter>();
  const struct {
    const char* name;
    kv_UIValue given;
    const char* read;
  } cases[] = {{"caption", 1.5, "1.5"},  {"caption", {}, ""},           {"caption", true, "true"},
               {"height", "42.9", "42"}, {"height", -5, "0"},           {"local_x", "many", "0"},
               {"visible", 0, "false"},  {"visible", "true", "true"},   {"flip_h", "TRUE", "false"},
               {"scale_y", 2, "2"},      {"LocalColor.MA", 0.5, "0.5"}, {"order", UIFileCID(UIFileCID::Quest), "8"}};
  // A value that cannot be read is still accepted: "many" becomes 0, a negative height is held at
  // 0, 42.9 is cut to 42, and "TRUE" in capitals does not count as true.
  for (const auto& [name, given, read] : cases) {
    EXPECT_TRUE(meter->setProperty(name, given)) << name;
    EXPECT_EQ(meter->getProperty(name).text(), read) << name;
  }
  // Fails only for a read-only property or an unknown name.
  EXPECT_FALSE(meter->setProperty("width", 1) || meter->setProperty("colour", 1));
  EXPECT_EQ(meter->getProperty("width").number(), 7);
  // Setting a method property calls it with the value as text and hands back its result.
  EXPECT_TRUE(meter->findProperty("handle")->set(*meter, 12).flag());
  EXPECT_FALSE(named("plain")->findProperty("caption"));
}

TEST_F(ControlTest, IdsStayWithin24BitsAndSkipThoseInUse) {
  kv_ControlFactory::reset();
  const auto kept = named("kept");
  const auto screen = ui->CreateUI_Immediately("None", nullptr, UILayerGroup::TOP);
  EXPECT_EQ(kept->GetID(), 2u);
  // The low 24 bits carry the counter, 3, and the layer has a further bit set above them.
  EXPECT_EQ(screen->GetID(), 0x02000003u);

  kv_ControlFactory::reset(0xFFFFFE);
  // The reset has forgotten both controls, so they are entered again to block 2 and 3. After
  // 0xFFFFFF the counter wraps to 1, leaving out 0, and then jumps to 4.
  kv_ControlFactory::RegistControlInst(*kept), kv_ControlFactory::RegistControlInst(*screen);
  for (const std::uint32_t id : {0xFFFFFF, 1, 4}) EXPECT_EQ(kv_ControlFactory::AutoGenNextId(), id);
}

TEST_F(ControlTest, AHigherRoomRegistersItsClassForDocuments) {
  struct Slider : kv_CoreControl {
    enum { TYPE = kv_EControlType::SLIDER };
  };
  // A type without a registered class gives null, both as a control and as its null object.
  EXPECT_FALSE(kv_ControlFactory::CreateEmpty(Slider::TYPE) || kv_ControlFactory::IDENTITY(Slider::TYPE));
  kv_ControlFactory::Register<Slider>();
  EXPECT_TRUE(make(uiDocument("", "<Component type='SLIDER' customid='s'/>"))->FindCustomId<Slider>("s"));
  EXPECT_EQ(kv_ControlFactory::IDENTITY(Slider::TYPE), &kv_ControlFactory::IDENTITY<Slider>());
  // Takes the class out again, since the registry outlives this test and the check above expects
  // it to be absent.
  kv_ControlFactory::Register(Slider::TYPE, nullptr);

  const auto placed = kv_ControlFactory::CreateEmpty(kv_EControlType::NONE, makeControl<Slider>, 10, 20, 30.9, NAN);
  EXPECT_EQ(boxOf(*placed), (kv_Rectangle{10, 20, 100, 100}));
  // The type is the one passed in, not that of the class which the function makes.
  EXPECT_EQ(placed->GetType(), kv_EControlType::NONE);
}

TEST_F(ControlTest, NullObjectsKeepNothing) {
  // One null object is shared by all users of its class, so handlers, listeners, children and even
  // a disposal must leave no trace on it.
  const kv_Ref none(&kv_ControlFactory::IDENTITY<kv_Group>());
  none->setEvt_click([] {});
  none->addEventListener<&Log::take>(kv_EventType_UIEvent::FOCUS_IN, log.get());
  EXPECT_FALSE(none->hasEventListener(kv_EventType_UIEvent::CLICK) ||
               none->hasEventListener(kv_EventType_UIEvent::FOCUS_IN));
  EXPECT_FALSE(none->AddChild(named("child")) || named("parent")->AddChild(none));
  EXPECT_FALSE(kv_ControlFactory::FindControlInst(0));

  none->dispose();
  EXPECT_FALSE(kv_ControlFactory::IDENTITY<kv_Group>().IsGone());
}

}  // namespace

/*
 * Checks how a screen reaches the controls of its document by custom id, whether it binds them,
 * sets them or listens to them. Each test builds a layer from a document, calls it and reads the
 * controls back. An id that is absent, or held by a control of the wrong class, is noted in the
 * shared misses log; taking the log also empties it, so each expectation sees what came since the
 * last one.
 */
#include "ui/controls/color_panel.h"
#include "ui/controls/group.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_material.h"
#include "ui/text/text_label.h"
#include "ui_stage.h"

namespace {

using CustomIdTest = UiStage;

const std::string SHOP = uiDocument("",
                                    "<Component type='GROUP' customid='group_goods'/>"
                                    "<Component type='COLORPANEL' customid='btn_close'/>");

class Shop final : public kv_CoreLayerUI {
 public:
  kv_Ref<kv_Group> goods, otherClass, mark;
  kv_Ref<kv_ColorPanel> lost;

 private:
  void InitializedCall() override {
    bind("group_goods", goods);
    bind("btn_close", otherClass);
    bind("panel_lost", lost);
    bindOptional("group_mark", mark);
    onClick("btn_close", [] { ADD_FAILURE() << "replaced"; });
    // This handler replaces the one above for the same id; if both stayed, the tap would run the
    // failure.
    onClick("btn_close", [this] { close(); });
    onClick("btn_lost", [] {});
  }
};

TEST_F(CustomIdTest, AScreenBindsWhatItsDocumentHoldsAndMissesTheRest) {
  const auto shop = open<Shop>(SHOP);
  EXPECT_EQ(misses->take(), "control:btn_close control:panel_lost control:btn_lost");
  EXPECT_EQ(shop->goods.get(), shop->Children().at(0).get());
  // A failed bind leaves a null object, not a null pointer, so the screen can still call it. The
  // optional one stays null and tells no miss.
  EXPECT_TRUE(shop->otherClass->isNullObject() && shop->lost->isNullObject());
  EXPECT_FALSE(shop->mark);
  EXPECT_EQ(shop->FindCustomId_Safety("btn_close", kv_EControlType::GROUP), shop->otherClass.get());
  EXPECT_EQ(misses->take(), "control:btn_close");

  tap(10, 10);
  EXPECT_FALSE(shop->IsActivated());
}

TEST_F(CustomIdTest, ASetterThatMissesTellsItAndGoesOn) {
  const auto layer = open(SHOP);
  layer->Set_UIControlVisible("lost", true);
  layer->Set_UILabelText("group_goods", "no label");
  layer->Set_UIButtonText("btn_close", 0, "no button");
  layer->Set_UIItemIcon_ItemBase("group_goods", nullptr);
  // The first argument is a prefix: hp_ is looked up as hp_left and hp_right, hence two misses.
  layer->Set_UIGuageValue2Side("hp_", 1, 2);
  EXPECT_FALSE(layer->Set_AddEventListener<&Log::take>("none", kv_EventType_UIEvent::CLICK, log.get()));
  EXPECT_EQ(misses->take(),
            "control:lost control:group_goods control:btn_close control:group_goods control:hp_left control:hp_right "
            "control:none");
}

TEST_F(CustomIdTest, AGaugeFillsItsLeftSideFirstAndNeverMoreThanAll) {
  const auto layer =
      make(uiDocument("", "<Component type='IMAGE' customid='left'/><Component type='IMAGE' customid='right'/>"));
  const auto shown = [&](const char* side) {
    const kv_ImageMaterial& image = *layer->FindCustomId<kv_ImageMaterial>(side);
    return image.visible() ? image.rates().u1 : -1;
  };
  // Each side stands for half of the total: 3 of 4 fills the left to 1 and the right to 0.5. A
  // negative value hides the images, and a total of 0 empties the single gauge but hides both
  // sides.
  const struct {
    int value, total;
    double whole, left, right;
  } cases[] = {
      {1, 4, 0.25, 0.5, 0}, {3, 4, 0.75, 1, 0.5}, {-1, 4, -1, -1, -1}, {150, 100, 1, 1, 1}, {30, 0, 0, -1, -1}};
  for (const auto& [value, total, whole, left, right] : cases) {
    layer->Set_UIGuageValue("left", value, total);
    EXPECT_EQ(shown("left"), whole) << value;
    layer->Set_UIGuageValue2Side("", value, total);
    EXPECT_EQ(std::pair(shown("left"), shown("right")), std::pair(left, right)) << value;
  }
}

TEST_F(CustomIdTest, APartOfAButtonIsCountedWithinItsClassInEachState) {
  const auto layer = make(uiDocument(
      "",
      "<Component type='BUTTON' customid='btn'>"
      "<State type='normal'><Component type='ICON' customid='i1'/><Component type='LABEL' customid='a'/>"
      "  <Component type='LABEL' customid='b'/><Component type='ICON' customid='i2'/></State>"
      "<State type='over'><Component type='LABEL' customid='c'/></State>"
      "<State type='hit'><Component type='LABEL' customid='d'/><Component type='LABEL' customid='e'/></State>"
      "</Component>"));
  // The number counts labels within one state: 1 reaches b and e, while the over state has just c,
  // which keeps 0. No state has a third label, so 2 changes nothing.
  layer->Set_UIButtonText("btn", 0, "0"), layer->Set_UIButtonText("btn", 1, "1"),
      layer->Set_UIButtonText("btn", 2, "2");
  std::string texts;
  for (const char* id : {"a", "b", "c", "d", "e"}) texts += layer->FindCustomId<kv_TextLabel>(id)->text();
  EXPECT_EQ(texts, "01001");

  // One call reaches both icons of the normal state; the second call changes neither.
  layer->Set_UIButtonIcon("btn", 0, "skill", 3), layer->Set_UIButtonIcon("btn", 0, "", 4);
  for (const char* id : {"i1", "i2"}) EXPECT_EQ(layer->FindCustomId<kv_Icon>(id)->index, 3);
}

}  // namespace

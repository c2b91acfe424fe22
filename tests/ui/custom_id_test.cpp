#include "ui/controls/color_panel.h"
#include "ui/controls/group.h"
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
    onClick("btn_close", [this] { close(); });
    onClick("btn_lost", [] {});
  }
};

TEST_F(CustomIdTest, AScreenBindsWhatItsDocumentHoldsAndMissesTheRest) {
  const auto shop = open<Shop>(SHOP);
  EXPECT_EQ(misses->take(), "control:btn_close control:panel_lost control:btn_lost");
  EXPECT_EQ(shop->goods.get(), shop->Children().at(0).get());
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
  layer->Set_UIGuageValue2Side("hp_", 1, 2);
  EXPECT_FALSE(layer->Set_AddEventListener<&Log::take>("none", kv_EventType_UIEvent::CLICK, log.get()));
  EXPECT_EQ(misses->take(),
            "control:lost control:group_goods control:btn_close control:group_goods control:hp_left control:hp_right "
            "control:none");
}

}  // namespace

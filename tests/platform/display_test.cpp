/*
 * Checks the display list by the pixels that reach an offscreen window and by the overlay the
 * layer would draw. The fixture joins window, layer and stage; a test adds its objects to the
 * stage, and shown() runs frames until a context is usable before it reads the window. Further
 * tests send pointer input and edit keys through the same objects.
 */
#include "platform/display/display.h"

#include <gtest/gtest.h>

#include "platform/display/button.h"
#include "platform/display/edit_field.h"
#include "platform/input/input.h"
#include "support/stages/offscreen.h"

namespace {

using namespace platform;

constexpr std::uint32_t BLACK = 0xFF000000, RED = 0xFFFF0000, GREEN = 0xFF00FF00, BLUE = 0xFF0000FF;

struct DisplayList : testing::Test {
  DisplayList() {
    // With the doubled width, the 20 x 10 fill covers x 10 to 49 and y 20 to 29 in the window.
    panel->x = 10, panel->y = 20, panel->scaleX = 2;
    panel->fillRect(20, 10, RED);
  }
  ~DisplayList() override { layer->dispose(); }

  kv_Ref<Bitmap> shown() {
    // The comma runs a frame on every turn and then tests only the context. A context lost before
    // the call is thus waited for until it is replaced.
    turnsUntil([this] { return stage->frame(), layer->context() && !layer->context()->isDisposed(); });
    return layer->context()->readWindow();
  }
  Overlay overlay() const {
    Overlay asked;
    layer->askOverlay(asked);
    return asked;
  }

  kv_Ref<Window> window = offscreenWindow(128, 64);
  kv_Ref<GpuLayer> layer = kv_Make<GpuLayer>(window);
  kv_Ref<Stage> stage = kv_Make<Stage>(128, 64, layer);
  kv_Ref<DisplayContainer> panel = kv_Make<DisplayContainer>();
};

TEST_F(DisplayList, ShowsWithoutAnEngineAndAfterALostContext) {
  const auto view = kv_Make<BitmapView>(kv_Make<Bitmap>(4, 4, true, GREEN));
  panel->addChild(view);
  stage->addChild(panel);
  auto picture = shown();
  EXPECT_EQ(picture->pixel(12, 21), GREEN);
  EXPECT_EQ(picture->pixel(49, 29), RED);
  EXPECT_EQ(picture->pixel(50, 29), BLACK);
  EXPECT_EQ(picture->pixel(49, 30), BLACK);

  // The bitmap is changed in place and the view keeps the same object, so the new pixels
  // themselves must be noticed.
  view->bitmap->fillRect({0, 0, 4, 4}, BLUE);
  EXPECT_EQ(shown()->pixel(12, 21), BLUE);
  layer->context()->lose();
  EXPECT_EQ(shown()->pixel(12, 21), BLUE);
  panel->visible = false;
  EXPECT_EQ(shown()->pixel(12, 21), BLACK);
}

TEST_F(DisplayList, LiesAboveThePictureOfWhoeverTakesTheContextOver) {
  // Replaces the fixture's opaque fill; otherwise none of the picture beneath would show through.
  panel->fillRect(20, 10, 0x80FF0000);
  stage->addChild(panel);
  shown();
  const auto first = layer->context();
  int told = 0;
  // The layer already has a context, so the request must hand over that same one and call back
  // once.
  layer->requestContext([&] { ++told; });
  ASSERT_TRUE(turnsUntil([&] { return told == 1; }));
  ASSERT_EQ(layer->context(), first);
  first->configureBackBuffer(128, 64, 0);
  first->clear(0, 0, 1);
  first->present();
  first->clear(0, 1, 0);
  // The blue picture was presented, so this frame keeps it, with 0x80 of red over 0x7F of blue.
  // Nothing is presented before the next check, whose frame then shows the green drawn since.
  EXPECT_EQ(shown()->pixel(20, 25), 0xFF80007F);  // a frame that was presented is left alone
  EXPECT_EQ(shown()->pixel(0, 0), GREEN);
}

TEST_F(DisplayList, WantsNoContextForNothingAndMakesATextOnlyWhenItChanged) {
  const auto screen = kv_Make<DisplayContainer>();
  // The fill has a colour but zero alpha, so it counts as nothing to show and no context is
  // requested.
  screen->fillRect(128, 64, 0x00FF0000);
  stage->addChild(screen);
  stage->frame();
  turn(0);
  EXPECT_FALSE(!overlay().empty() || layer->context());

  const auto text = kv_Make<TextField>();
  text->setText("a");
  stage->addChild(text);
  const auto first = overlay().at(0).bitmap;
  EXPECT_LT(first->width(), 12);
  // Asking again without a change must return the very same bitmap, not an equal one.
  EXPECT_EQ(overlay().at(0).bitmap, first);
  text->setText("b");
  EXPECT_NE(overlay().at(0).bitmap, first);
}

TEST_F(DisplayList, FadesRepeatsAndGlows) {
  const auto view = kv_Make<BitmapView>(kv_Make<Bitmap>(4, 4, true, GREEN));
  panel->addChild(view);
  stage->addChild(panel);
  // An empty area takes the panel's red away, leaving black behind the view.
  panel->fillRect(0, 0, 0u);
  // The alphas of parent and child multiply: 0.5 x 0.5 leaves a quarter of 255, which is 0x40.
  panel->alpha = view->alpha = 0.5;
  EXPECT_EQ(shown()->pixel(12, 21), 0xFF004000);

  panel->alpha = view->alpha = panel->scaleX = 1;
  // Unscaled, the view starts at x = 10, so this pixel just beside it can only be coloured by the
  // glow.
  EXPECT_EQ(shown()->pixel(9, 21), BLACK);
  view->glow = Glow{.color = 0x0000FF, .strength = 255};
  EXPECT_EQ(shown()->pixel(9, 21), BLUE);
  EXPECT_EQ(shown()->pixel(10, 21), GREEN);

  view->removeFromParent();
  const auto tile = kv_Make<Bitmap>(3, 1, true, RED);
  tile->setPixel(2, 0, BLUE);
  // The 3 x 1 tile repeats both ways. Row 23 is the last of the four, and the third repeat is cut
  // after two pixels, at x = 8.
  panel->fillRect(8, 4, tile);
  const auto picture = shown();
  for (int x = 0; x < 10; ++x) EXPECT_EQ(picture->pixel(10 + x, 23), x >= 8 ? BLACK : x % 3 == 2 ? BLUE : RED) << x;
}

struct Clicks : kv_IBase {
  void onClick(DisplayObject* target) { targets.push_back(target); }
  std::vector<DisplayObject*> targets;
};

TEST_F(DisplayList, AButtonFollowsThePointerAndItsClickRisesToItsParent) {
  const auto button = kv_Make<Button>();
  // Doubled in width by the panel, the button covers x 10 to 19 and y 20 to 24.
  button->upState = button->hitTestState = kv_Make<Bitmap>(5, 5, true, BLACK);
  button->overState = kv_Make<Bitmap>(5, 5, true, GREEN);
  button->downState = kv_Make<Bitmap>(5, 5, true, BLUE);
  panel->addChild(button);
  stage->addChild(panel);
  const auto clicks = kv_Make<Clicks>();
  panel->add<&Clicks::onClick>(DisplayObject::CLICK, clicks.get());
  Input input(stage);

  input.move(12, 22);
  EXPECT_EQ(shown()->pixel(12, 22), GREEN);
  input.press(MouseButton::Left, 12, 22);
  EXPECT_EQ(shown()->pixel(12, 22), BLUE);
  // A press that ends outside the button brings back its up state and makes no click.
  input.release(MouseButton::Left, 40, 22);  // beside it, on the panel
  EXPECT_EQ(shown()->pixel(12, 22), BLACK);
  EXPECT_TRUE(clicks->targets.empty());
  for (const MouseButton which : {MouseButton::Right, MouseButton::Left})
    input.press(which, 12, 22), input.release(which, 13, 23);
  // The listener sits on the panel, yet the target is the button. The right button adds no click,
  // and moving by one pixel before the release does not spoil the left one.
  EXPECT_EQ(clicks->targets, std::vector<DisplayObject*>{button.get()});
}

TEST_F(DisplayList, AFieldScrollsToItsCaret) {
  const auto field = kv_Make<EditField>();
  field->setSize(60, 40);
  stage->addChild(field);
  for (const bool wraps : {false, true}) {
    field->setWordWrap(wraps);
    field->enter("one two three four five six seven");
    for (const EditKey key : {EditKey{EditKey::Right}, {.kind = EditKey::Home, .far = true}}) {
      field->press(key);
      // The result is dropped: the call has the field make its picture before the caret is looked
      // up.
      overlay();
      // The part of the caret inside the field equals the whole caret, so none of it is cut off.
      EXPECT_EQ(intersect(field->caretBox(), field->box()), field->caretBox());
    }
  }
}

}  // namespace

/*
 * Puts four small scenes on the engine that make input visible. Their input handlers only store
 * state, such as a position, a zoom or the keys held, and Render draws from that state. The
 * handlers return S_OK_CONTINUE, since the board and the pointer both need the same mouse. The
 * shared base class is what lets the layers be found and taken off again without keeping a list.
 */
#include "app/input_layers.h"

#include <algorithm>

#include "engine/core_engine.h"
#include "engine/empty_scene.h"
#include "platform/text_field.h"
#include "render/render_stacks.h"
#include "resource/atlas_factory.h"

namespace {

constexpr int TILE = 80;

// Adds nothing to kv_EmptyScene but a type to search for. A layer that does not derive from it is
// not found by leaveInputLayers.
class InputLayer : public kv_EmptyScene {};

class Board final : public InputLayer {
 public:
  int EPriority() const override { return kv_EScenePriority::LOW; }

  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice&) override {
    // Dividing by the height makes the gesture count the same on a small and a large view. With a
    // height of 800, a pinch value of -40 gives 0.1, so the board grows by a tenth.
    if (touch.GetHowManyTouch() == 2) zoom(-2 * touch.GetPinchMoved() / kv_EngineINST->GetViewPort().height);
    zoom(mouse.Wheeling() * 0.1);
    if (mouse.IsMovingOnce() && mouse.IsKeyDown(kv_MouseType::RBUTTON)) {
      m_origin.x += mouse.CurPos().x - m_before.x;
      m_origin.y += mouse.CurPos().y - m_before.y;
    }
    // Stored on calls without a drag too. Otherwise the first step of a drag would add all the way
    // the pointer had gone since the last one.
    m_before = mouse.CurPos();
    return kv_ReturnCodeType::S_OK_CONTINUE;
  }

  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) override {
    const kv_Pushed pushed;
    // Points are scaled first and then moved, so a drag shifts the board by as much as the pointer
    // at any zoom. With zoom 2 and origin 100, the tile edge at 80 lands at 260.
    kv_MatrixStack::Current().prependTranslation(m_origin.x, m_origin.y, 0);
    kv_MatrixStack::Current().prependScale(m_zoom, m_zoom, 1);
    // Odd rows start one column later, which makes the chequered pattern: row 0 fills columns 0, 2
    // to 12, and row 1 fills 1, 3 to 13.
    for (int row = 0; row < 8; ++row)
      for (int column = row % 2; column < 14; column += 2)
        renderer.FillRect(column * TILE, row * TILE, TILE, TILE, 0xFF335577, true);
  }

 private:
  // The step is a share of the present zoom, and 0 changes nothing. From 3.8, an amount of 0.1
  // gives 4.18, which is cut to 4.
  void zoom(double amount) { m_zoom = std::clamp(m_zoom * (1 + amount), 0.25, 4.0); }
  double m_zoom = 1;
  kv_Point m_origin, m_before;
};

class Pointer final : public InputLayer {
 public:
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch&, kv_InputDevice&) override {
    m_place = mouse.CurPos();
    m_shown = !mouse.IsLeaveOut();
    m_held = mouse.IsKeyDown(kv_MouseType::LBUTTON);
    return kv_ReturnCodeType::S_OK_CONTINUE;
  }

  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) override {
    if (!m_shown) return;
    const kv_Pushed pushed;
    kv_MatrixStack::Current().prependTranslation(m_place.x, m_place.y, 0);
    renderer.RenderCircle(m_held ? 60 : 20, m_held ? 0xFFFF8800 : 0xFFFFDD55);
  }

 private:
  kv_Point m_place;
  bool m_shown = false, m_held = false;
};

class Lamps final : public InputLayer {
 public:
  int EPriority() const override { return kv_EScenePriority::HIGH + 1; }

  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice&) override {
    for (int digit = 0; digit < 10; ++digit) m_lit[digit] = keyboard.IsKeyDown('0' + digit);
    // 192 is the key that the help text writes as `. Acting on its release switches the display
    // once for a press, not on each call while it is held.
    if (keyboard.IsKeyUpOnce(192)) kv_EngineINST->setViewFPS(!kv_EngineINST->ViewFPS());
    return kv_ReturnCodeType::S_OK_CONTINUE;
  }

  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) override {
    // Read anew for each picture, so the lamps follow a change of the view. A height of 800 puts
    // them at 730 to 780, 20 above the edge.
    const int y = int(kv_EngineINST->GetViewPort().height) - 70;
    for (int digit = 0; digit < 10; ++digit)
      renderer.FillRect(20 + digit * 60, y, 50, 50, m_lit[digit] ? 0xFF66FF66 : 0x80FFFFFF, true);
  }

 private:
  bool m_lit[10]{};
};

class Help final : public InputLayer {
 public:
  int EPriority() const override { return kv_EScenePriority::HIGH + 1; }

  // Fonts take a moment to start, and the first picture does not wait for it.
  void Update(double) override {
    // The count is compared before it is raised, so the first update sees 0 and the text is
    // written in the second. Until then m_text is 0 and Render draws nothing.
    if (m_updates++ == 1) write();
  }

  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) override {
    if (!m_text) return;
    // The panel is 20 wider than the text and ends 20 before the right edge. In a view 1280 wide,
    // a text of 600 gives x = 640 and a panel that ends at 1260.
    const int x = int(kv_EngineINST->GetViewPort().width) - m_width - 40;
    renderer.FillRect(x, 20, m_width + 20, m_height + 20, 0xC0000000, true);
    kv_AtlasFactory::INST->TextAtlas().Render(renderer, m_text, x + 10, 30);
  }

 private:
  void write() {
    const auto text = kv_Make<platform::TextField>();
    text->setFormat({.size = 18, .color = 0xFFFFFF});
    text->setMultiline(true);
    text->setAutoSize(true);
    text->setText(
        "The engine runs. There is no game on it yet: this shows what it gets from you.\n"
        "\n"
        "Pointer: the circle follows it, and grows while the left button or a finger is down.\n"
        "Wheel or two fingers: the board zooms. Right button: it can be dragged.\n"
        "Keys 0 to 9: each lights its lamp below. Key `: frames a second, draw calls and memory.\n"
        "Closing the window ends the client.");
    const auto picture = text->draw();
    m_width = picture->width();
    m_height = picture->height();
    m_text = kv_AtlasFactory::INST->TextAtlas().Alloc(picture, nullptr);
  }

  int m_text = 0, m_width = 0, m_height = 0;
  unsigned m_updates = 0;
};

}  // namespace

void enterInputLayers(kv_CoreEngine& engine) {
  engine.Enter(kv_Make<Board>());
  engine.Enter(kv_Make<Pointer>());
  engine.Enter(kv_Make<Lamps>());
  engine.Enter(kv_Make<Help>());
}

// Asks again after each Leave until none is found, so it also works when no layer was entered. It
// relies on Leave taking the layer out of the search at once, or the loop would not end.
void leaveInputLayers(kv_CoreEngine& engine) {
  while (InputLayer* layer = engine.FindFromClass<InputLayer>()) engine.Leave(layer);
}

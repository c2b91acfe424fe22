#include "app/number_font.h"

#include "engine/render_helper.h"
#include "platform/text_field.h"
#include "render/context3d_manager.h"

namespace {

constexpr int WIDTH = 512, HEIGHT = 64, CELL = 36;
constexpr int FIRST_CELL = 14;  // of the font type that the overlay uses

kv_Ref<platform::Bitmap> drawDigits() {
  auto picture = kv_Make<platform::Bitmap>(WIDTH, HEIGHT, true, 0);
  for (int digit = 0; digit < 10; ++digit) {
    const auto text = kv_Make<platform::TextField>();
    text->setFormat({.size = 56, .color = 0xFFFFFF, .bold = true});
    text->setText(std::to_string(digit));
    text->setSize(CELL + 8, 90);
    picture->draw(*text->draw(), {.tx = double(digit * CELL), .ty = -14});
  }
  return picture;
}

}  // namespace

void useDrawnNumberFont() {
  const auto texture = kv_Context3DManager::INST->CreateFromClass(drawDigits);
  qd_RenderHelper::SetNumberFont([texture](int cell) -> std::optional<qd_RenderHelper::Glyph> {
    const int digit = cell - FIRST_CELL;
    if (digit < 0 || digit > 9 || !texture->valid()) return std::nullopt;
    return qd_RenderHelper::Glyph{texture.get(), double(digit * CELL) / WIDTH, 0, double((digit + 1) * CELL) / WIDTH,
                                  1};
  });
}

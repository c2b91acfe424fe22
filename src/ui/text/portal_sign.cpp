/*
 * Builds a centred, multiline white label of 300 by 100 with a green glow around its letters, and
 * returns it as something to render.
 */
#include "ui/text/portal_sign.h"

#include "ui/core/control_factory.h"
#include "ui/text/text_label.h"

kv_Ref<kv_IRenderable> kv_MakePortalSign(const std::string& text) {
  const auto label = kv_ControlFactory::Create<kv_TextLabel>();
  label->Initialize();
  label->SetupDocumentVerForEmpty(0);
  label->AddFilter({.color = 0x8FBC8F, .alpha = 0.7, .blurX = 15, .blurY = 15, .strength = 10, .quality = 3});
  label->setWidth(300);
  label->setHeight(100);
  label->Field().setMultiline(true);
  label->Field().setAutoSize(platform::TextField::AutoSize::Center);
  kv_TextFormat& format = label->DefaultFormat();
  // Changes the label's own format through the reference. Where the family is not installed, this
  // alias gives sysfont.
  format.setFontAlias("basicfont");
  format.bold = true;
  format.color = 0xFFFFFFFF;
  format.size = 32;
  label->setText(text);
  return label;
}

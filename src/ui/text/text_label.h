#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "ui/core/control.h"
#include "ui/text/text_graphics.h"

// A box that shows one text; its children are not drawn. It also works without a parent, drawn in the world. A text
// that does not fit when it is drawn is a miss (base/misses.h).
//   label->setText("{#1" + kv_TextMarkup::plain(name) + "#} has come");
class kv_TextLabel : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::LABEL;
  // On kv_Misses::notices(), with each new text that is drawn but what the player has typed.
  static inline const kv_EventType<std::string> SHOWN{"labelShown"};

  kv_TextLabel();
  void dispose() override;

  const std::string& text() const { return m_graphics->Text(); }  // with its marks; Field() has what shows
  void setText(std::string_view text);
  int textTID() const { return m_textId; }
  void setTextTID(int id);  // -1: the empty text. An id without a row leaves the text as it is

  kv_TextGraphics& textGraphic() const { return *m_graphics; }
  platform::TextField& Field() const { return m_graphics->Field(); }
  kv_TextFormat& DefaultFormat() const { return m_graphics->DefFormat(); }

  // Names of kv_TextAlignType.
  const std::string& textVAlign() const { return m_graphics->textValign(); }
  void setTextVAlign(std::string_view name);
  const std::string& textHAlign() const { return DefaultFormat().align; }
  void setTextHAlign(std::string_view name);

  void AddFilter(const kv_GlowFilter& filter) { m_graphics->AddFilter(filter); }
  void RemoveFilter() { m_graphics->RemoveFilter(); }

  void setWidth(int width) override;
  void setHeight(int height) override;
  void InvalidateSize() { m_graphics->RefreshSize(width(), height()); }
  void SetScale(double scale);  // and centres the field on the origin

  const kv_PropertyTable& properties() const override;

 protected:
  void DeActivatingCall() override { m_graphics->FreeBuffer(); }
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void describeBody(kv_UIRecord& record) override;

 private:
  void describeFormats(kv_UIRecord& record);
  void describeEffects(kv_UIRecord& record);
  void readDefaultFormat(kv_UIRecord& record);
  void describeSettings(kv_UIRecord& record);

  const kv_Ref<kv_TextGraphics> m_graphics = kv_Make<kv_TextGraphics>();
  int m_textId = 0;
  std::optional<double> m_appliedScale;
};

#pragma once

#include "ui/core/control.h"

class kv_ImageMaterial;
class kv_Slice9Panel;
class kv_TextLabel;

// A button described by a few numbers. When it is initialised it builds a panel, an image and a centred label with a
// glow, at the size that it has then; they are no children. Its states scale and recolour the whole, as the constants
// S_BTN_… say.
class kv_SimpleButton : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::SIMPLE_BUTTON;
  static constexpr int DEFAULT_HIT_SOUND = 196609;
  enum State : int { NORMAL, OVER, HIT, DISABLED };  // what LocalState() holds

  kv_SimpleButton();
  void dispose() override;

  // These also reach a part that exists. A part whose number is not above 0 is not built.
  int panel() const { return m_template; }
  int material() const { return m_cell; }
  int labelTID() const { return m_textId; }
  int fontSize() const { return m_fontSize; }
  std::uint32_t fontColor() const { return m_fontColor; }
  const std::string& sampleText() const { return m_sampleText; }  // a preview; documents do not hold it
  void setPanel(int templateIndex);
  void setMaterial(int cell);
  void setLabelTID(int textId);
  void setFontSize(int size);
  void setFontColor(std::uint32_t color);
  void setSampleText(std::string_view text);

  std::string_view labelText() const;  // empty without a label
  void setLabelText(std::string_view text);
  kv_TextLabel* labelPart() const { return m_label.get(); }

  int textPaddingCenter = 0, textPaddingMiddle = 0;
  // These count from the next initialisation on. Only the first 11 colours that any button asks for glow.
  int fontLetterspacing = 0;
  std::uint32_t textFilterColor = 0x5C422D;

  void SetEnable(bool bEnable) override;
  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseOver(kv_Point point, kv_Mouse& mouse) override;
  void OnMouseOverOut() override;

  const kv_PropertyTable& properties() const override;
  void describe(kv_UIRecord& record) override;

 protected:
  void InitializedCall() override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void describeBody(kv_UIRecord& record) override;

 private:
  template <class T>
  kv_Ref<T> makePart() const;
  void buildLabel();
  void disposeParts();
  void enter(State state);

  int m_template = 0, m_cell = 0, m_textId = 0, m_fontSize = 16, m_hitSound = 0;
  std::uint32_t m_fontColor = 0xFFFFFF;
  std::string m_sampleText;
  kv_Ref<kv_Slice9Panel> m_panel;
  kv_Ref<kv_ImageMaterial> m_image;
  kv_Ref<kv_TextLabel> m_label;
};

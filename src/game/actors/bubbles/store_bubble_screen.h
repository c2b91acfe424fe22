#pragma once

#include "base/maths/geometry.h"
#include "ui/screens/layer_ui.h"

class kv_ImageLoadable;
class kv_TextLabel;

// The bubble of the NPC who fronts a store or guild screen, over that screen. It shows for some seconds and fades out.
class SpeechBubble_StroeUI final : public kv_CoreLayerUI {
 public:
  SpeechBubble_StroeUI();

  void playStoreNpcMessage(kv_Point position, std::string_view text);  // from the start, also while one shows
  void Init();                                                         // ends it
  bool drawSwitch() const { return m_bDarwSwitch; }

  void Update(double elapsed) override;

 private:
  void InitializedCall() override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

  bool m_bDarwSwitch = false;
  kv_Point m_vDrawPos;
  double m_DrawElapsed = 0, m_fAlpha = 1;  // seconds, and how opaque it is

  kv_Ref<kv_ImageLoadable> m_PnlSpeechBubbleBG;
  kv_Ref<kv_TextLabel> m_lbSpeechBubbleMsg;
};

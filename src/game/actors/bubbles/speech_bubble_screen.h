#pragma once

#include <optional>

#include "game/actors/bubbles/speech_bubble_type.h"
#include "ui/screens/layer_ui.h"

class kv_FsmEntity;
class kv_ImageMaterial;
class kv_Slice9Panel;
class kv_TextLabel;

// A longer text gets a line end after 15 units, unless it has one.
std::string kv_BreakSpeech(std::string_view text);

// A bubble over a figure of the running scene, under all other screens. It is active while it shows a text, draws its
// controls itself, and ends with its time or when the figure is out of view.
class SpeechBubble_UI final : public kv_CoreLayerUI {
 public:
  SpeechBubble_UI();

  int speechBubbleType() const { return m_eSpeechBubbleType; }
  void setSpeechBubbleType(int type) { m_eSpeechBubbleType = type; }  // all kinds look the same

  // It shows at the next flush of the late calls. A chat line has a sound, and no marks.
  void speak(kv_FsmEntity& entity, std::string_view text, bool isChat);
  void Init();  // ends the bubble

  kv_Ref<kv_FsmEntity> attachEntity() const;                   // the last one who spoke
  bool drawSwitch() const { return m_bDarwSwitch; }            // it shows a bubble
  bool isTaken() const { return m_bDarwSwitch || m_awaited; }  // or is about to

  void Update(double elapsed) override;

 private:
  enum Side { POSNONE, POSLEFT, POSRIGHT };  // of the figure

  void InitializedCall() override;
  void onMessage(const std::string& text);
  void show(kv_FsmEntity& entity);
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  Side chooseSide(const kv_FsmEntity& entity, double zoom) const;
  kv_Point place(const kv_FsmEntity& entity) const;
  void appear();
  void renderTailAndText(kv_IRenderer& renderer, const kv_IRenderableArgs* args);

  int m_eSpeechBubbleType = ESpeechBubbleType::NONE;
  kv_Weak<kv_FsmEntity> m_attachEntity;
  std::optional<std::string> m_awaited;  // the text on its way; any other that arrives is out of date
  bool m_bDarwSwitch = false, m_bActiveSound = false;
  double m_DrawElapsed = 0;                                     // seconds that the text has shown
  bool m_hasAppearEffect = false, m_bApperEffAfterEvt = false;  // it has begun, and ended
  Side m_ePosType = POSNONE;                                    // kept for the whole text

  kv_Ref<kv_Slice9Panel> m_PnlSpeechBubbleBG;
  kv_Ref<kv_ImageMaterial> m_ImgSpeechBubbleTail;
  kv_Ref<kv_TextLabel> m_lbSpeechBubbleMsg;
};

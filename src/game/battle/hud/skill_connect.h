#pragma once

#include "game/actors/hud_receivers.h"
#include "ui/controls/image_material.h"
#include "ui/screens/layer_ui.h"
#include "ui/text/text_label.h"

// The count of the skills that were chained, at the right edge. It flickers faster and turns red as the chain nears its
// end, and each new buff slides in below it.
class SkillConnect_UI final : public kv_CoreLayerUI, public SkillChainReceiver {
 public:
  SkillConnect_UI();

  void SetConnectCnt(int nCount, int nCurBufStep = 0) override;
  void SetBufValue(std::string_view text) override;
  void OnMsgFlickering();
  void OnMsgPause() override { m_isPaused = true; }
  void OnMsgResume() override { m_isPaused = false; }
  void OnMsgSkillConnectEnd() override;
  void Update(double elapsed) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

  void rest();
  void hideGroups();
  void stopEffects();
  void showDigits(int count);
  void colourDigits(const kv_ColorMatrix& colour);
  void hurry();
  void flicker(double elapsed);
  void slide(double elapsed);
  void endSlide();

  kv_Ref<kv_CoreControl> m_countGroup, m_buffGroup, m_nextBuffGroup;
  kv_Ref<kv_ImageMaterial> m_units, m_tens;
  kv_Ref<kv_TextLabel> m_caption, m_buff, m_nextBuff;
  int m_tensPadding = 0;

  double m_remaining = 0, m_flickersFrom = 0, m_sinceFlicker = 0;  // seconds
  int m_grade = 0;
  bool m_isCounting = false, m_isPaused = false, m_flickers = false, m_hasTens = false;

  bool m_slides = false;
  double m_slideTime = 0, m_slideSpeed = 2;
  int m_buffEffect = 0, m_bonusEffect = 0;
};

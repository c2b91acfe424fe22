/*
 * Fills a gauge of two halves in one second, then raises the done event and closes. Update() adds
 * the elapsed seconds to m_progress, Render() turns that into the gauge, and ActivatingCall() sets
 * both back for the next opening.
 */
#include "game/items/crafting/upgrade_progress.h"

#include <algorithm>

#include "base/align_type.h"
#include "game/menu/hud_item.h"
#include "game/scenes/panel.h"
#include "ui/controls/image_material.h"

void ItemUpgrade_Progress::InitializedCall() {
  inputenable = true;
  bind("img_exp_left", m_left);
  bind("img_exp_right", m_right);
  m_right->SetUVOffsetRate(0, 0, 0, 1);
  kv_CoreControl& confirm = FindCustomId_Safety("btn_sucess_confirm");
  confirm.SetEnable(false);
  confirm.setVisible(false);
  setAlign_h(kv_EAlignType::CENTER);
  setAlign_v(kv_EAlignType::MIDDLE);
}

void ItemUpgrade_Progress::ActivatingCall() {
  m_left->SetUVOffsetRate(0, 0, 0, 1);
  m_right->SetUVOffsetRate(0, 0, 0, 1);
  m_progress = 0;
  ++m_activations;
}

void ItemUpgrade_Progress::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  if (m_progress < 1) m_progress = std::min(m_progress + elapsed, 1.0);
  Set_UILabelText("label_rate", qd_UIDataSettingHelper::percentText(m_progress));
  // Equal counts mean that this opening has already ended, so a further update can't raise the
  // event again. On the third opening they are 3 and 2 until the gauge is full.
  if (m_progress < 1 || m_activations == m_ends) return;
  m_ends = m_activations;
  dispatchEventWith(kv_EventType_HUD::ITEMUPGRADEPROGRESS_PROGRESS_DONE);
  close();
}

void ItemUpgrade_Progress::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  kv_CoreLayerUI::Render(renderer, args);
  if (m_progress > 0) fillGauge();
}

void ItemUpgrade_Progress::fillGauge() {
  constexpr double LEAST = 0.01;
  // At 0.25 the left half is at 0.5 and the right one is hidden; at 0.75 the left is full and the
  // right is at 0.5.
  const double second = (m_progress - 0.5) * 2;
  m_left->SetUVOffsetRate(0, 0, std::min(m_progress * 2, 1.0), 1);
  m_right->setVisible(second > 0);
  if (second > LEAST) m_right->SetUVOffsetRate(0, 0, second, 1);
}

/*
 * Lights the runes and carries the gauge from the last lit rune to the summon request. SetRuneOn
 * marks a rune full and plays its start effect; when that ends, onRuneLit begins the idle effect
 * and, once all runes are full, a start effect on the button that ends in armSummon. From then on
 * m_nStateRealDragon lets requestSummon ask the server, until resetSummon clears runes and state.
 * Effects end later than they begin, so each callback checks the state again before it acts.
 */
#include <algorithm>

#include "data/constants/const_vars.h"
#include "game/actors/players/net_user.h"
#include "game/battle/hud/fever_gauge.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/network_util.h"
#include "ui/controls/image_material.h"

// The runes, and the great dragon that three of them summon.

using Vars = kv_ConstVars;

void BattleFeverGauge::ViewRealDragonRune(bool view) {
  m_grpDragonRune->SetVisible_NoAnim(view);
  for (const Rune& rune : m_runes) rune.image->SetVisible_NoAnim(view);
}

void BattleFeverGauge::SetInitRuneNumber(int a, int b, int c) {
  m_runes[0].image->setMaterial(a);
  m_runes[1].image->setMaterial(b);
  m_runes[2].image->setMaterial(c);
}

void BattleFeverGauge::SetRuneOn(int index, int cell, int startEffect, int idleEffect) {
  if (index < 0 || index >= STEPS) return;
  Rune& rune = m_runes[std::size_t(index)];
  rune.image->setMaterial(cell);
  int burning = rune.idleEffect;  // which stays noted: a rune that is lit anew puts out the button's glow
  stop(burning);
  rune.isFull = true;
  play(*rune.image, startEffect, false, {this, [this, &rune, idleEffect] { onRuneLit(rune, idleEffect); }});
}

void BattleFeverGauge::onRuneLit(Rune& rune, int idleEffect) {
  if (!rune.isFull) return;  // the dragon has come meanwhile
  if (rune.idleEffect != 0) StopAvailableEffect();
  stop(rune.idleEffect);
  rune.idleEffect = play(*rune.image, idleEffect, true);
  if (areRunesFull() && !m_nStateRealDragon)
    play(*m_GrpEffTargetBtn, Vars::FEVERGAUGE_EFF_SUMMON_DRA_START, false, {this, [this] { armSummon(); }});
}

bool BattleFeverGauge::areRunesFull() const { return std::ranges::all_of(m_runes, &Rune::isFull); }

void BattleFeverGauge::armSummon() {
  if (!areRunesFull()) return;
  // This may run twice: if two runes finish while the button's start effect plays,
  // m_nStateRealDragon is still false and each starts it. So a former ready effect is stopped
  // first.
  stop(m_nEffSummonReadyId);
  StopAvailableEffect();
  m_nStateRealDragon = true;
  ActivateTransformBtn();
  if (IsEnable()) m_nEffSummonReadyId = play(*m_GrpEffTargetBtn, Vars::FEVERGAUGE_EFF_SUMMON_DRA_READY, true);
}

// It stays armed, and a further tap asks again.
void BattleFeverGauge::requestSummon() {
  // Not 0 while the use effect plays, so taps in that time are dropped.
  if (m_summonEffId != 0) return;
  stop(m_nEffSummonReadyId);
  StopAvailableEffect();
  const kv_Call<> ask{this, [this] {
                        m_summonEffId = 0;
                        if (!m_nStateRealDragon) return;  // another player has called it meanwhile
                        if (const auto owner = m_pOwner.lock()) owner->setDoSummonDragon(true);
                        kv_NetworkUtil::CurrentSocket().Send(CPacket_SUMMON_DRAGON_REQ{.m_sStatus = 1});
                      }};
  m_summonEffId = play(*m_GrpEffTargetBtn, Vars::FEVERGAUGE_EFF_SUMMON_DRA_USE, false, ask);
}

void BattleFeverGauge::UnViewRuneReady() {
  resetSummon();
  UpdateLp(m_Lp);
}

// m_summonEffId is left alone: a use effect under way still reaches its callback, finds
// m_nStateRealDragon false and sends nothing.
void BattleFeverGauge::resetSummon() {
  for (Rune& rune : m_runes) {
    stop(rune.idleEffect);
    rune.isFull = false;
  }
  stop(m_nEffSummonReadyId);
  m_nStateRealDragon = false;
}

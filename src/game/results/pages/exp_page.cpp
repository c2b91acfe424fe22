/*
 * Plays the page on which earned experience drains from the bars at the top into those of the
 * characters. BackupBeforeStat() fills the slots and zeroes the amounts, so RecvMissionExp() has
 * to bring the real ones after it. RunPhase() then goes through set-up, intro, sharing and
 * confirming, each phase setting the next. While sharing, m_nTotExp and m_nTotClassExp shrink, and
 * what they lose goes to the slots; a slot that reports a rise starts effects, stat lines and the
 * jingle.
 */
#include "game/results/pages/exp_page.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "data/tables/client/sound_list.h"
#include "data/text_l10n.h"
#include "effect/effect_mgr.h"
#include "game/fillers/figures/ui_entity_factory.h"
#include "player/buff_models.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "rules/stats/experience.h"
#include "rules/stats/old_values.h"
#include "sound/effect_players.h"
#include "ui/controls/image_material.h"
#include "ui/text/text_label.h"
#include "world/entities/fsm_entity.h"

namespace {

using Vars = kv_ConstVars;

constexpr int LEVEL_UP_JINGLE = 603, JINGLE_FADE_MS = 500;
constexpr double INTRO_SECONDS = 1.5, EXP_PER_SECOND = 1000, CONFIRM_SECONDS = 0.3, FINISH_SECONDS = 3;
// A flash set to 0.1 loses 0.016 in each sharing update, so it shows in seven of them: at 0.1,
// 0.084 and so on down to 0.004, then it is 0.
constexpr double FLASH = 0.1, FLASH_STEP = 0.016;  // counted in updates
constexpr int STAT_LINE = 21;
constexpr std::array TOTAL_BARS{"total_exp_bar_0_", "total_exp_bar_1_", "total_exp_bar_2_", "total_exp_bar_3_"};

// A negative value hides the bar, and a total of zero or less leaves it empty instead of being
// divided by.
void fill(kv_ImageMaterial& bar, std::int64_t value, std::int64_t total) {
  bar.setVisible(value >= 0);
  bar.SetUVOffsetRate(0, 0, total > 0 ? qd_CharStatsHelper::filledShare(double(value), double(total)) : 0, 1);
}

void appear(kv_CoreControl& control, bool isTime) {
  if (isTime && !control.visible()) control.setVisible(true);
}

void playPose(IUIEntity& model, std::uint32_t state) {
  const bool isVictory = state == kv_FsmType::ABNORMAL;
  const std::uint32_t animation = kv_FsmType::MakeAnimationType(state, isVictory ? 255 : 0);
  model.SetCurStateType(int(state), animation);
  model.Reset_Animation(animation, 1, !isVictory);
}

void PlayCharAni(const RewardExpCharInfo& character, std::uint32_t state) {
  IUIEntity* const model = character.etiRenderer->GetTargetEntity();
  if (!model) return;
  playPose(*model, state);
  character.etiRenderer->SetUpdateState(kv_UIEntityRenderer::E_STATE_PLAYING);
}

int playAbove(IUIEntity& model, int effectKey, double height, bool repeat = false) {
  const kv_Matrix3D place = kv_Matrix3D::translation(0, -height);
  return kv_EffectMgr::INST->PlayFromKey(&model, effectKey, DepthType::front, {.matrix = &place, .repeat = repeat});
}

}  // namespace

// --- Life ---

void MissionRewardResult_ExpUI::InitializedCall() {
  ExpResultPage::InitializedCall();
  bind("total_exp_wnd", m_total), bind("txt_total_exp_value", m_totalValue);
  bind("total_exp_bonus_wnd", m_bonus), bind("txt_total_exp_bonus_value", m_bonusValue);
  bind("class_exp", m_class), bind("class_exp_value", m_classValue);
  bind("class_exp_wnd", m_classWindow), bind("txt_class_exp_value", m_classLevel);
  bind("class_exp_bar", m_classBar), bind("class_exp_bar_white_0", m_classFlash);
  for (std::size_t i = 0; i < MAX_SLOT; ++i) bindSlot(i);
  // The layout's own place, read before a rise moves the window; the stat lines of all slots start
  // from it.
  m_nStatupTextY_0 = int(m_lstCharInfo[0].hp.window->local_y());
  InitUI();
  for (const int effect : {Vars::MISSIONRWDRESULTEXP_EFF_TITLE, Vars::MISSIONRWDRESULTEXP_EFF_LEVELUP,
                           Vars::MISSIONRWDRESULTEXP_EFF_CLASSUP, Vars::MISSIONRWDRESULTEXP_EFF_SHINING})
    kv_EffectMgr::INST->RegistFromKey(effect);
}

void MissionRewardResult_ExpUI::bindSlot(std::size_t index) {
  Slot& slot = m_lstCharInfo[index];
  // For slot 2, char_wnd becomes char_wnd_2; the model's control alone has no underscore:
  // entity_actor2.
  const auto id = [index](std::string_view name) { return fmt::format("{}_{}", name, index); };
  bind(fmt::format("entity_actor{}", index), slot.etiRenderer);
  bind(id("char_wnd"), slot.window), bind(id("txt_level"), slot.level);
  bind(id("char_exp_bar"), slot.bar), bind(id("char_exp_bar_white"), slot.flash);
  bind(id("char_hpup_wnd"), slot.hp.window), bind(id("char_hpup_value"), slot.hp.value);
  bind(id("char_atkup_wnd"), slot.attack.window), bind(id("char_atkup_value"), slot.attack.value);
  bind(id("char_defup_wnd"), slot.defence.window), bind(id("char_defup_value"), slot.defence.value);
}

void MissionRewardResult_ExpUI::dispose() {
  for (Slot& slot : m_lstCharInfo) slot.Init();
  ExpResultPage::dispose();
}

// The old levels stay; they are stored anew before each reward.
void MissionRewardResult_ExpUI::DeActivedCall() {
  using namespace qd_CharStatsHelper;
  OldExp = OldClassExp = -1;
  ClearFellowOldExp();
  ClearFellowOldLevel();
  ClearFellowOldClassLevel();
  ExpResultPage::DeActivedCall();
}

// --- What the overlay tells ---

void MissionRewardResult_ExpUI::BackupBeforeStat(std::uint32_t fellow0, std::uint32_t fellow1, std::uint32_t fellow2) {
  RecvMissionExp(0, 0, 0, 0);
  for (Slot& slot : m_lstCharInfo) slot.Init();
  const std::uint32_t player = kv_UserDB::UserStatusModel().UID();
  m_lstCharInfo[0].Init(player, qd_UIEntityFactory::Create(EntityType::USER, player));
  // Others' fellows count for nothing, and neither do one's own in a mission for several.
  const bool isSingle = &kv_NetworkUtil::CurrentSocket() != &kv_NetworkUtil::PhysicalSocket();
  const std::array fellows{fellow0, fellow1, fellow2};
  // Fellow i goes to slot i + 1, and a zero leaves its slot empty without moving the rest up: 7,
  // 0, 9 fill slots 1 and 3.
  for (std::size_t i = 0; isSingle && i < fellows.size(); ++i)
    if (fellows[i] != 0)
      m_lstCharInfo[i + 1].Init(fellows[i], qd_UIEntityFactory::Create(EntityType::FELLOW, fellows[i]));
  for (Slot& slot : m_lstCharInfo) PlayCharAni(slot, kv_FsmType::IDLE);
}

void MissionRewardResult_ExpUI::RecvMissionExp(int exp, int bonusExp, int classExp, int classBonusExp) {
  m_nBaseExp_PKT = exp, m_nBonusExp_PKT = bonusExp;
  m_nClassExp_PKT = classExp, m_nClassBonusExp_PKT = classBonusExp;
}

// --- The sequence ---

void MissionRewardResult_ExpUI::RunPhase(const PhaseStep& given) {
  PhaseStep step = given;
  // Skipping makes each phase look finished: at a rate of 1 the intro shows all active characters,
  // the sharing hands over everything left in one go, and the next phase is set.
  if (m_bSkip) step.time = step.length, step.rate = 1, step.ends = true;
  switch (step.phase) {
    case PHASE_INIT:
      return runInit();
    case PHASE_INTRO:
      return runIntro(step);
    case PHASE_SHARE_EXP:
      return runSharing(step);
    case PHASE_CONFIRM_BTN:
      if (!step.ends) return;
      hideFlashes();
      ShowConfirmBtn(true);
      return m_PhaseMgr.SET_PHASE(PHASE_FINISH, FINISH_SECONDS);
    default:
      return;
  }
}

void MissionRewardResult_ExpUI::runInit() {
  // InitUI() zeroes the totals, clears the slots and hides the button, so it has to come before
  // the two calls that follow.
  InitUI();
  SetData();
  ShowConfirmBtn(true);
  m_PhaseMgr.SET_PHASE(PHASE_INTRO, INTRO_SECONDS);
}

void MissionRewardResult_ExpUI::InitUI() {
  m_bSkip = m_bIsLevelupExist = false;
  m_nTotExp = m_nTotClassExp = 0;
  m_total->setVisible(false);
  ShowConfirmBtn(false);
  for (Slot& slot : m_lstCharInfo) {
    slot.Clear();
    slot.window->setVisible(false);
    slot.etiRenderer->setVisible(false);
    // Setting the number back to 0 also lets shine() start the effect again next time.
    if (slot.shining != 0) kv_EffectMgr::INST->Stop(std::exchange(slot.shining, 0));
    SetCharStatUp(slot);
  }
}

void MissionRewardResult_ExpUI::SetData() {
  m_nTotExp = CalcTotalExp(1), m_nTotClassExp = CalcTotalClassExp(1);
  SetTotalExpBar(1);
  showBonus();
  SetTotalClassExpBar();
  for (Slot& slot : m_lstCharInfo) {
    slot.begin();
    SetCharExpBar(slot);
  }
}

void MissionRewardResult_ExpUI::runIntro(const PhaseStep& step) {
  if (step.begins) playTitle(Vars::MISSIONRWDRESULTEXP_EFF_TITLE);
  appear(*m_total, step.rate > 0.2);
  // As parts of the 1.5 seconds, the slots are due at 0.6, 0.9, 1.2 and 1.5 seconds. The last one
  // is compared with >=, because a rate of exactly 1 would not pass >.
  constexpr std::array BEGINS{0.4, 0.6, 0.8, 1.0};
  for (std::size_t i = 0; i < MAX_SLOT; ++i) {
    Slot& slot = m_lstCharInfo[i];
    const bool isTime = IsActiveChar(slot) && (i + 1 < MAX_SLOT ? step.rate > BEGINS[i] : step.rate >= BEGINS[i]);
    appear(*slot.window, isTime);
    appear(*slot.etiRenderer, isTime);
  }
  // At 1000 points a second, 3500 take 3.5 seconds; 400 would take 0.4 and get the minimum of one
  // second.
  if (step.ends) m_PhaseMgr.SET_PHASE(PHASE_SHARE_EXP, std::max(double(m_nTotExp) / EXP_PER_SECOND, 1.0));
}

void MissionRewardResult_ExpUI::runSharing(const PhaseStep& step) {
  const double left = std::max(1 - step.rate, 0.0);
  SetTotalExpBar(left);
  const std::int64_t exp = CalcTotalExp(left), classExp = CalcTotalClassExp(left);
  // Each update hands over the drop since the last one, so rounding loses nothing once the rate
  // reaches 1. Of 1000, a rate of 0.25 leaves 750 and shares 250; a next rate of 1 leaves 0 and
  // shares the other 750.
  ShareCharExp(std::exchange(m_nTotExp, exp) - exp, std::exchange(m_nTotClassExp, classExp) - classExp);
  if (step.ends) m_PhaseMgr.SET_PHASE(PHASE_CONFIRM_BTN, CONFIRM_SECONDS);
}

// A rise in the last sharing updates leaves its flash on, as the countdown runs only while
// sharing.
void MissionRewardResult_ExpUI::hideFlashes() {
  for (Slot& slot : m_lstCharInfo) slot.flash->setVisible(false);
  m_classFlash->setVisible(false);
}

std::int64_t MissionRewardResult_ExpUI::CalcTotalExp(double rate) const {
  // Added as doubles, so two large ints cannot overflow. The cast cuts the fraction: 1000 and 201
  // at a rate of 0.5 give 600.
  return std::int64_t(rate * (double(m_nBaseExp_PKT) + m_nBonusExp_PKT));
}

std::int64_t MissionRewardResult_ExpUI::CalcTotalClassExp(double rate) const {
  return std::int64_t(rate * (double(m_nClassExp_PKT) + m_nClassBonusExp_PKT));
}

// --- What was earned: each bar holds as much as the base, and the bonus fills the next ones ---

void MissionRewardResult_ExpUI::SetTotalExpBar(double rate) {
  const std::int64_t base = m_nBaseExp_PKT, total = CalcTotalExp(rate);
  m_totalValue->setText(fmt::format("{:+}", total));
  for (std::size_t i = 0; i < TOTAL_BARS.size(); ++i) {
    // With a base of 1000 and a total of 2500 the bars get 1000, 1000, 500 and, as the rest is
    // negative, -1. A base of 0 gives all four -1. Beyond four times the base only the text shows
    // the full total.
    const std::int64_t rest = total - std::int64_t(i) * base;
    Set_UIGuageValue2Side(TOTAL_BARS[i], base > 0 && rest > 0 ? int(std::min(rest, base)) : -1, int(base));
  }
}

void MissionRewardResult_ExpUI::showBonus() {
  const CBuffData* const buff = kv_UserDB::BuffModel().GetBuffData(kv_BuffModel::EXPERIENCE);
  // Without the buff the value is 0, which hides the bonus. It counts in hundredths of a percent:
  // 2500 reads as 25%.
  const int value = buff ? buff->m_nvalue : 0;
  m_bonusValue->setText(std::to_string(value / 100) + '%');
  m_bonus->setVisible(value != 0);
}

// Called from SetData() only, so this text keeps the whole amount while the sharing goes on.
void MissionRewardResult_ExpUI::SetTotalClassExpBar() {
  m_class->setVisible(m_nTotClassExp > 0);
  m_classValue->setText(
      fmt::format("{} +{}", kv_TextL10N::INST().Get(kv_ConstTIDs::CLASS_EXP_VALUE_ADDFINAL), m_nTotClassExp));
}

// --- Who gets it ---

void MissionRewardResult_ExpUI::ShareCharExp(std::int64_t exp, std::int64_t classExp) {
  // Each active character gets the whole amount, not a part of it; only the player in slot 0 gets
  // class experience too.
  for (Slot& slot : m_lstCharInfo) {
    if (!IsActiveChar(slot)) continue;
    const RewardExpCharInfo::Rise rise = slot.share(exp, &slot == &m_lstCharInfo[0] ? classExp : 0);
    SetCharExpBar(slot);
    // Counted down after the bars are drawn and before a new rise is handled, so a fresh flash has
    // its full time at the next update.
    slot.tmLevelUp = std::max(slot.tmLevelUp - FLASH_STEP, 0.0);
    slot.tmClassUp = std::max(slot.tmClassUp - FLASH_STEP, 0.0);
    if (rise.level) ShowLevelUpEfx(slot);
    if (rise.classLevel) ShowClassUpEfx(slot);
  }
}

void MissionRewardResult_ExpUI::SetCharExpBar(Slot& slot) {
  slot.level->setText(std::to_string(slot.nLevelCur));
  fill(*slot.bar, slot.nExpCur, slot.nExpMax);
  slot.flash->setVisible(slot.tmLevelUp > 0);
  if (&slot == &m_lstCharInfo[0]) showClassBar(slot);
}

void MissionRewardResult_ExpUI::showClassBar(const Slot& player) {
  m_classFlash->setVisible(player.tmClassUp > 0);
  m_classWindow->setVisible(player.nClassExpCur >= 0);
  fill(*m_classBar, player.nClassExpCur, player.nClassExpMax);
  m_classLevel->setText(std::to_string(player.nClassLvCur));
}

// --- Rising ---

void MissionRewardResult_ExpUI::ShowLevelUpEfx(Slot& slot) {
  IUIEntity* const model = slot.etiRenderer->GetTargetEntity();
  if (!model) return;
  playAbove(*model, Vars::MISSIONRWDRESULTEXP_EFF_LEVELUP, 150);
  // Several may rise in one sequence, but the jingle starts only at the first, until InitUI()
  // clears the flag.
  if (!std::exchange(m_bIsLevelupExist, true)) PlayLevelUpBGM();
  shine(slot);
  ShowStatUp(slot);
}

void MissionRewardResult_ExpUI::ShowClassUpEfx(Slot& slot) {
  IUIEntity* const model = slot.etiRenderer->GetTargetEntity();
  if (!model) return;
  if (model->EType() == EntityType::USER) playAbove(*model, Vars::MISSIONRWDRESULTEXP_EFF_CLASSUP, 200);
  shine(slot);
  // ShowStatUp() sets the level flash as well, so a class rise flashes both bars.
  slot.tmClassUp = FLASH;
  ShowStatUp(slot);
}

// From the first rise on.
void MissionRewardResult_ExpUI::shine(Slot& slot) {
  // Callers must have checked the model, which is used below without a test. A number other than 0
  // means that it shines already.
  if (slot.shining != 0) return;
  slot.shining = playAbove(*slot.etiRenderer->GetTargetEntity(), Vars::MISSIONRWDRESULTEXP_EFF_SHINING, 0, true);
  PlayCharAni(slot, kv_FsmType::ABNORMAL);
}

void MissionRewardResult_ExpUI::ShowStatUp(Slot& slot) {
  slot.compareStats();
  SetCharStatUp(slot);
  slot.tmLevelUp = FLASH;
}

// Those that rise stand one over the other.
void MissionRewardResult_ExpUI::SetCharStatUp(Slot& slot) {
  // Only a gain takes up a line. From a y of 200, a defence gain stands at 200 and, with none in
  // attack, an hp gain at 179.
  int y = m_nStatupTextY_0;
  const auto place = [&](const StatUp& stat, int gain) {
    stat.window->setVisible(gain > 0);
    if (gain <= 0) return;
    stat.value->setText('+' + std::to_string(gain));
    stat.window->setLocal_y(std::exchange(y, y - STAT_LINE));
  };
  place(slot.defence, slot.nDefUp);
  place(slot.attack, slot.nAtkUp);
  place(slot.hp, slot.nHpUp);
}

// --- The jingle ---

void MissionRewardResult_ExpUI::PlayLevelUpBGM() {
  // The id is kept so that StopLvUpSound() can fade out this very sound.
  activeID = kv_PlayerSe::PlayByCategorizedCid(kv_SoundFileCategoryType::BGM, LEVEL_UP_JINGLE);
}

void MissionRewardResult_ExpUI::StopLvUpSound() { kv_PlayerSe::Stop(activeID, kv_Make<kv_SfxFade>(0, JINGLE_FADE_MS)); }

/*
 * Answers the server's packets about dragon forms: a refusal goes to a popup, and a notice makes
 * the named user transform. For the local player the same notice also drives the fever gauge,
 * which begins to run down from the callback handed to Transform, and adds to the mission's count.
 */
#include "game/battle/dragon_form_hooks.h"

#include "data/constants/const_vars.h"
#include "data/constants/constant_table.h"
#include "data/enums/screen_ids.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/players/net_user.h"
#include "game/places/step_core_running.h"
#include "game/scenes/popup_helper.h"
#include "player/progress/mission_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/dragon_messages.h"
#include "ui/ui_mgr.h"

namespace SOCKET_DRAGON_FORM {
namespace {

// The server of a single mission says it in milliseconds.
double secondsOf(int limitTime) {
  const Step_CoreRunning* const scene = Step_CoreRunning::running();
  // A limit of 15000 gives 15 seconds in a single mission, while 15 stays 15 in a multiplayer one.
  // Without a scene it is divided too.
  return scene && scene->IsInMulti() ? limitTime : limitTime / 1000.0;
}

FeverGaugeReceiver* feverGauge() { return kv_AwakeScreen<FeverGaugeReceiver>(UIFileCID::MissionLPBar); }

kv_Call<> beginOfDecrease(double seconds) {
  // The gauge is looked up when the callback runs, not before, since its screen may have closed by
  // then.
  return [seconds] {
    FeverGaugeReceiver* const gauge = feverGauge();
    if (!gauge) return;
    gauge->SetDuration(seconds);
    gauge->StartDecrease();
  };
}

void countTransformation(const Net_User& player) {
  // With 3 steps of 100 points, 300 points count as a full gauge and 299 do not.
  const int topStep = kv_ConstVars::FEVERGAUGE_MAXSTEP * kv_ConstantTable::INST().m_DragonForm_StepSize;
  kv_UserDB::MissionModel().AddDragonTransformCount(player.Stats().GetInt(kv_EStatsUser::LIMIT_POINT) >= topStep);
}

void Recv_DRAGON_FORM_RES(const CPacket_DRAGON_FORM_RES& answer) { PopupHelper::refused(answer.m_sErrorCode); }

void Recv_DRAGON_FORM_NOTIFY(const CPacket_DRAGON_FORM_NOTIFY& notice) {
  const kv_Ref user = dynamic_cast<Net_User*>(Net_CoreEntity::GetInRunning(notice.m_UserUID));
  // A second notice for a user already in dragon form stops here, before the gauge is touched or
  // anything counted.
  if (!user || user->IsTransformed()) return;
  const double seconds = secondsOf(notice.m_sLimitSecTime);
  const bool isPlayer = user->ID() == kv_UserDB::UserStatusModel().UID();
  FeverGaugeReceiver* const gauge = isPlayer ? feverGauge() : nullptr;
  if (gauge) gauge->Recv_DRAGON_FORM_NOTIFY(notice);
  user->SetDragonType(notice.m_DragonCID);
  user->SetDragonTime(seconds);
  user->Transform(isPlayer ? beginOfDecrease(seconds) : kv_Call<>());
  // Asked again after Transform, because a form that did not begin must not be counted.
  if (isPlayer && user->IsTransformed()) countTransformation(*user);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_DRAGON_FORM_RES, Recv_DRAGON_FORM_NOTIFY); }

}  // namespace SOCKET_DRAGON_FORM

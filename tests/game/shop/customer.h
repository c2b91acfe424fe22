/*
 * Joins a robot client, a scripted phone and a billing web server into one paying player for the
 * shop's tests. A test picks a way to pay, calls buy(), and compares balance() with paidTimes() to
 * see that crystals and payments match. arrive() opens a session and sets off the finishing of
 * purchases left open, so it can be called again after a break. Popups on the way are answered by
 * answerAll().
 */
#pragma once

#include "game/login/login_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/shop/ane_billing.h"
#include "game/shop/pack_purchase.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "server/billing.h"
#include "server/game/shop/ledger.h"
#include "support/journeys/online_robot.h"
#include "support/scripted_phone.h"

// How a player pays.
struct WayToPay {
  const char* name;
  bool isPhone;
  int loginState, channel;
};
inline constexpr WayToPay ON_PHONE{"phone", true, LOGINSTATE_PYX_SMARTDEVICE, kv_LoginChannelType::PYX},
    BY_PORTAL{"portal", false, LOGINSTATE_PYX_PC, kv_LoginChannelType::PYX},
    BY_OPERATOR{"operator", false, LOGINSTATE_NUV_PC, kv_LoginChannelType::NUV};

// A grown-up who is rich in points and buys packs of premium currency, with the billing server behind the robot.
class Customer {
 public:
  // PRICE is in points and has to equal what one pack costs there, since paidTimes() divides by
  // it. SIZE is the pack's number of crystals.
  static constexpr int PRICE = 100, SIZE = 5, MANY_POINTS = 100000;
  const ProductInfo pack{.product_No = "101", .market_product_No = "crystals_dc5", .total_ca_CNT = "5"};

  explicit Customer(const WayToPay& way) : m_way(way), robot({.width = 568, .height = 320, .phone = way.isPhone}) {
    serveBilling(web, *robot.server.operator->());
    account().m_nPoints = MANY_POINTS, account().m_nChannel = way.channel;
    account().m_nAgeBracket = qd_CashShopHelper::BILLING_AGE_20;
    arrive();
  }
  Account& account() { return robot.account(); }
  int balance() { return account().m_User.m_StatusInfo.m_nCash; }

  // In the home town, where what is unfinished gets finished.
  void arrive() {
    qd_LoginHelper::setLoginState(m_way.loginState);
    qd_LoginHelper::setChannelTypeUnsaved(m_way.channel);
    qd_LoginHelper::setGameSessionKey(robot.server->openSession("ann"));
    ANEHelper::StoreInventoryCheck();
    qd_CashShopHelper::repeatRefresh();
    answerAll();
  }

  // Says yes to each question, until there are no more.
  void answerAll(const std::function<bool()>& isOver = [] { return false; }) {
    // Runs until some 25 frames in a row bring neither a question nor loading, or until isOver
    // says stop. isOver is asked again after each step, because a step can end the matter and no
    // tap may follow then.
    constexpr int FADING_MS = 250;
    const Target grownUp = Target::inPopup("btn_age_20");
    const auto asks = [&] {
      return robot.sees(Target::inPopup("btn_1")) && !qd_LoadingBarHelper::NowSemiLoading() && !isOver();
    };
    for (int quietFrames = 0; quietFrames < 25 && !isOver(); ++quietFrames) {
      robot.step();
      if (qd_LoadingBarHelper::NowSemiLoading()) quietFrames = 0;
      const bool isAskedForAge = robot.sees(grownUp) && !isOver();
      if (!isAskedForAge && !asks()) continue;
      robot.wait(FADING_MS);
      if (isAskedForAge) robot.tap(grownUp), robot.wait(FADING_MS);
      // Asked afresh, as the popup may have gone or changed during the waits. With two buttons the
      // second one agrees; a popup with a single button has only btn_1.
      if (asks()) robot.tap(Target::inPopup(robot.sees(Target::inPopup("btn_2")) ? "btn_2" : "btn_1"));
      robot.wait(FADING_MS);
      quietFrames = 0;
    }
  }
  void buy() {
    PackPurchase::begin(pack);
    answerAll();
  }
  // Adds both ways of paying. With 99800 points left and no phone payment it gives (100000 -
  // 99800) / 100 = 2.
  int paidTimes() { return phone.payments + (MANY_POINTS - account().m_nPoints) / PRICE; }

 private:
  const WayToPay m_way;

 public:
  ScriptedPhone phone;
  OnlineRobot robot;
  // Refers into the robot's rig, so it must stay declared after the robot.
  WebServer& web = robot.rig().web();
};

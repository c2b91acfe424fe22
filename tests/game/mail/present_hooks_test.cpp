#include "game/mail/present_hooks.h"

#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/mail_messages.h"
#include "support/answer_stage.h"

namespace {

struct Mailbox final : kv_CoreLayerUI, MailboxReceiver {};

constexpr ScreenDef MAILBOX[] = {{UIFileCID::Postbox, "None", UILayerGroup::NORMAL, makeScreen<Mailbox>}};

using Presents = AnswerStage;

TEST_F(Presents, GoToTheGiftBoxAndChangeNoModel) {
  EXPECT_EQ(answer(CPacket_PRESENT_INFO_RES{0, 0, {{}, {}}}), "presents(2) ");
  EXPECT_EQ(answer(CPacket_PRESENT_ACCEPT_RES{.m_PresentUID = 5, .m_FellowListVec = {{1}}, .m_nBrem = 9}),
            "accepted(5) ");
  EXPECT_EQ(kv_UserDB::FellowModel().GetFellowNum() + kv_UserDB::UserStatusModel().Brem(), 0);
  EXPECT_EQ(answer(CPacket_PRESENT_INFO_RES{REFUSED}), "");
  EXPECT_TRUE(confirmRefusal());
}

TEST_F(Presents, ARefusalIsShownAtOnceUnlessAllAreBeingAccepted) {
  answer(CPacket_PRESENT_ACCEPT_RES{REFUSED});
  EXPECT_TRUE(confirmRefusal()) << "while no mailbox is registered";
  kv_UIMgr::INST->registerScreens(MAILBOX);
  answer(CPacket_PRESENT_ACCEPT_RES{REFUSED});
  EXPECT_TRUE(confirmRefusal());

  auto* mailbox = kv_AwakeScreen<Mailbox>(UIFileCID::Postbox);
  ASSERT_NE(mailbox, nullptr);
  mailbox->_isGiftAllRecving = true;
  const std::pair<int, const char*> cases[] = {{-29972, "bag"},    {-29170, "fellows"}, {-31154, "amount"},
                                               {-31148, "amount"}, {-31165, "amount"},  {-31151, "amount"},
                                               {REFUSED, ""}};
  for (const auto& [code, full] : cases) {
    EXPECT_EQ(answer(CPacket_PRESENT_ACCEPT_RES{code}), "");
    EXPECT_EQ(mailbox->errorPopupMsgIdx, code);
    std::string flags = std::exchange(mailbox->isFullInventory, false) ? "bag" : "";
    flags += std::exchange(mailbox->isFullFellow, false) ? "fellows" : "";
    flags += std::exchange(mailbox->isFullOverFlowPoint, false) ? "amount" : "";
    EXPECT_EQ(flags, full) << code;
  }
  EXPECT_FALSE(confirmRefusal());
}

}  // namespace

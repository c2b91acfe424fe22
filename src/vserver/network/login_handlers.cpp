#include "protocol/messages/login_messages.h"
#include "vserver/network/handlers.h"
#include "vserver/network/sending.h"

// This server keeps no accounts. A client that logs in here gets what its login waits for, and a character for tests.
namespace VSOCKET_LOGIN {

bool Recv_LOGIN_REQ(const CPacket_LOGIN_REQ&) {
  auto& answer = vs_Cached<CPacket_LOGIN_RES>();
  answer.m_sErrorCode = 0;
  return vs_Answer(answer);
}

bool Recv_USER_INFO_REQ(const CPacket_USER_INFO_REQ&) {
  auto& answer = vs_Cached<CPacket_USER_INFO_RES>();
  answer.m_sErrorCode = 0;
  answer.m_LoginUserData.m_UserBasicInfo = {
      .m_ActorBasicInfo =
          {.m_cid = 1, .m_uid = 33332222, .m_nMaxHp = 1000, .m_nHp = 1000, .m_RegionUID = 1, .m_vPos = {430, 870}},
      .m_sClassLevel = 1,
      .m_sLevel = 1,
      .m_nExp = 100,
      .m_wstrUserName = "testPC"};
  answer.m_LoginUserData.m_StatusInfo = {.m_nClassExp = 100,
                                         .m_sMaxCostLimit = 100,
                                         .m_sCostLimit = 100,
                                         .m_sMaxEnergy = 1000,
                                         .m_sEnergy = 1000,
                                         .m_sVSRank = 100,
                                         .m_nBrem = 100};
  return vs_Answer(answer);
}

}  // namespace VSOCKET_LOGIN

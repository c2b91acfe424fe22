/*
 * Keeps the client's copy of the waiting presents, and warns when room runs short. SetPresentInfo
 * merges what the server reports, then refreshes the HUD and an open mailbox. ask counts the
 * requests for a present, and both AcceptPresentItem and noteRefusal drop that count, so
 * isTakenAlready must be consulted before noteRefusal for the same refusal. Withdrawn presents are
 * first marked, and leave the list once the player confirms the message about them.
 */
#include "game/mail/gift_box_helper.h"

#include <algorithm>
#include <map>

#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/client/message_tables.h"
#include "files/local_storage.h"
#include "game/mail/held_post.h"
#include "game/mail/mailbox_screen.h"
#include "game/mail/wall_clock.h"
#include "game/party/fellow_room.h"
#include "game/scenes/panel.h"
#include "game/scenes/place.h"
#include "game/scenes/popup_helper.h"
#include "objects/client_state.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/network_util.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;

namespace {

constexpr std::uint32_t TID_BOX_FULL = 7120245, TID_BAG_FULL = 7120344, TID_EXPIRED = 7120863;
constexpr auto RECV_TIME = kv_StorageType::E_STORAGE_TYPE_GIFT_RECV_TIME;

struct State {
  HeldPost<CPresentData, &CPresentData::m_PresentUID> presents;
  int m_nLocalPresentRecvTime = 0;        // 0: not read yet
  std::map<std::uint32_t, int> requests;  // that no answer has come to, by present
};
State& state = kv_ClientState<State>();

bool isGone(int refusal) { return refusal == -27780 || refusal == -27784; }

// The HUD's mailbox, and the open one.
void NotiGiftBoxButton() {
  Postbox_UI::setAlarm(Postbox_UI::GIFTS, std::ranges::any_of(state.presents.records(), GiftBoxHelper::isNew));
  Postbox_UI::setNotiCount(Postbox_UI::GIFTS, int(state.presents.records().size()));
  if (auto* const mailbox = kv_OpenScreen<Postbox_UI>(UIFileCID::Postbox)) mailbox->SetGiftBoxListData();
}

void warnOfFullBox() {
  if (GamePlace::here() != GamePlace::MISSION) PopupHelper::OpenPopupStype1InputTextTID(0, TID_BOX_FULL);
}

// During a draw the warning is put into FncRecvOpenPresentErrorPopup instead of being shown, and a
// later one replaces it. The box goes before the bag: with 195 presents and a full warehouse, the
// warning is about the box. A full warehouse is mentioned just during a draw.
void warn() {
  constexpr std::size_t NEARLY_FULL = 195;
  const bool isDrawing = kv_UIMgr::INST->ckey_isActivated(UIFileCID::BillingGacha);
  kv_Call<>& later = GiftBoxHelper::FncRecvOpenPresentErrorPopup;
  const auto& bag = kv_UserDB::ItemModel();
  if (state.presents.records().size() >= NEARLY_FULL) {
    if (isDrawing) later = warnOfFullBox;
    else warnOfFullBox();
  } else if (isDrawing && bag.GetWarehouseSlotSize() >= bag.GetWarehouseMaxSlotSize()) {
    later = [] { PopupHelper::OpenPopupStype1InputTextTID(0, TID_BAG_FULL); };
  }
}

// Those that the server has withdrawn stay until one of them is asked for.
void tellExpired() {
  kv_DialogCloser::tell("", localText(TID_EXPIRED), localText(kv_ConstTIDs::BTN_OK), [] {
    state.presents.removeWithdrawn();
    NotiGiftBoxButton();
  });
}

void offerRoomForFellows() {
  constexpr int FELLOWS_FULL = -29170;
  if (const auto* const row = kv_DataFactory::ErrorMessgeInfo().Get(FELLOWS_FULL))
    PopupHelper::OpenPopupStype1InputString(localText(row->m_nTitle_TID), localText(row->m_nError_TID),
                                            kv_ConstTIDs::BTN_OK, 0, false, offerFellowRoom);
}

}  // namespace

namespace GiftBoxHelper {

kv_Call<>& FncRecvOpenPresentErrorPopup = kv_ClientState<kv_Call<>>();

const std::deque<CPresentData>& Presents() { return state.presents.records(); }

bool isNew(const CPresentData& present) { return present.m_nSendTime > state.m_nLocalPresentRecvTime; }

void SetPresentInfo(const CPacket_PRESENT_INFO_RES& answer) {
  if (answer.m_PresentDataVec.empty()) return;
  // Read before the refresh below, because isNew compares with it. Without a stored time it stays
  // 0, and every present with a send time above 0 counts as new.
  if (state.m_nLocalPresentRecvTime == 0)
    state.m_nLocalPresentRecvTime = kv_ToInt(kv_LocalStorage::INST().GetNumber(RECV_TIME).value_or(0));
  // merge is true when the list has grown, so a minute's answer that repeats known presents does
  // not bring the warning back.
  if (state.presents.merge(answer.m_PresentDataVec)) warn();
  NotiGiftBoxButton();
}

void ask(std::uint32_t uid) {
  // Counted just when the packet could be sent. The first request creates the entry at 0 and makes
  // it 1.
  if (kv_NetworkUtil::PhysicalSocket().Send(CPacket_PRESENT_ACCEPT_REQ{uid})) ++state.requests[uid];
}

void AcceptPresentItem(const CPacket_PRESENT_ACCEPT_RES& answer) {
  state.requests.erase(answer.m_PresentUID);
  state.presents.remove(answer.m_PresentUID);
  NotiGiftBoxButton();
}

// True in two cases. If the answer to a first request was lost and the player asked again, the
// count is 2, and a refusal with one of isGone's codes means the first had worked. If the first
// acceptance came late, it has already removed the present, so the refusal of the second request
// finds none.
bool isTakenAlready(const CPacket_PRESENT_ACCEPT_RES& refusal) {
  const auto requests = state.requests.find(refusal.m_PresentUID);
  const bool isAskedTwice = requests != state.requests.end() && requests->second > 1;
  return isGone(refusal.m_sErrorCode) && (isAskedTwice || !state.presents.find(refusal.m_PresentUID));
}

void noteRefusal(const CPacket_PRESENT_ACCEPT_RES& answer) {
  state.requests.erase(answer.m_PresentUID);
  CPresentData* const present = state.presents.find(answer.m_PresentUID);
  // Marked, not erased: the present stays in the list until tellExpired's popup is confirmed.
  if (present && isGone(answer.m_sErrorCode)) present->m_bIsDelete = true;
}

void CheckOpenFellowBoxAddPopup(int errorCode) {
  // The second code gets the same offer, whose texts come from the row of -29170; without that row
  // nothing opens.
  if (errorCode == -29170 || errorCode == -29171) offerRoomForFellows();
  else if (isGone(errorCode)) tellExpired();
  else if (errorCode != 0) PopupHelper::OpenErrorMsgPopup(errorCode);
}

void CheckBoxEmpty() {
  constexpr std::size_t NEARLY_FULL = 198;
  if (Presents().size() >= NEARLY_FULL) PopupHelper::OpenPopupStype1InputTextTID(0, TID_BOX_FULL);
}

void SaveLocalStorageTime() {
  // The front is the newest, as merge puts new records there. An empty box saves the present time
  // instead, so that whatever is sent later counts as new. The time in state is left alone, so the
  // marks do not change while the client runs.
  const int newest = Presents().empty() ? wallClockSeconds() : Presents().front().m_nSendTime;
  kv_LocalStorage::INST().Set(RECV_TIME, 0, newest);
}

void GiftInfoReq_OneMinuteCycle(double elapsed) {
  // isDue adds up the frame times, so it must be called once a frame; a second caller would
  // shorten the minute.
  if (state.presents.isDue(elapsed)) kv_NetworkUtil::PhysicalSocket().Send(CPacket_PRESENT_INFO_REQ{});
}

}  // namespace GiftBoxHelper

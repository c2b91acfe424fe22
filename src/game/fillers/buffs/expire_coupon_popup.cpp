/*
 * Lists the coupon buffs whose remaining time is below the model's limit, and keeps that list
 * current while it is open. Two events of the user database drive it: one opens the popup, the
 * other refills the list or closes it once no such buff is left. Both go through one shared state,
 * which holds the popup, a weak reference to its list and the listener. The rows carry places in
 * the model's list, not the buffs themselves.
 */
#include "game/fillers/buffs/expire_coupon_popup.h"

#include "data/constants/const_vars.h"
#include "game/fillers/buffs/coupon_popups.h"
#include "game/fillers/buffs/info_popup.h"
#include "game/scenes/panel.h"
#include "objects/client_state.h"
#include "player/buff_models.h"
#include "player/user_db.h"
#include "ui/lists/list_control.h"

namespace {

// Its item is the buff's index in the model.
class kv_TileExpireCoupon final : public kv_TileControl {
  void setData(kv_ListItem item) override {
    kv_TileControl::setData(item);
    const int* index = dataAs<int>();
    const auto& buffs = kv_UserDB::CouponBuffModel().GetBuffListData();
    // A row may still hold a place that the shrunken model no longer has. The cast makes a
    // negative index huge, so one comparison catches both ends.
    const bool isShown = index && std::size_t(*index) < buffs.size();
    qd_UIDataSettingHelper::SetEnableUI(this, isShown);
    if (isShown) fillCouponBuff(*this, *index);
  }
  void OnClick() override {
    if (const int* index = dataAs<int>()) CouponTermInfoPopupHelper::OpenPopup(*index);
  }
};

struct Listener final : kv_IBase {
  void onBuffs();
  void onExpiring() { ExpireCouponBuffPopupHelper::OpenPopup(); }
};

struct State {
  kv_Weak<kv_ListControl> list;  // of the open popup
  InfoPopup popup;
  kv_Ref<Listener> listener = kv_Make<Listener>();
};
State& state = kv_ClientState<State>();

std::vector<int> expiringBuffs() {
  std::vector<int> indices;
  // The index also advances past buffs that are skipped, because it is a place in the full list:
  // if only the second and fourth of four qualify, the result is 1 and 3.
  for (int index = 0; const CCouponBuffData& buff : kv_UserDB::CouponBuffModel().GetBuffListData()) {
    if (buff.m_nRemainTime < kv_CouponBuffModel::LIMIT_REMAIN_TIME) indices.push_back(index);
    ++index;
  }
  return indices;
}

// The rows name the buffs by their places, which the end of one changes.
void Listener::onBuffs() {
  if (!state.popup.isOpen()) return;
  const std::vector<int> buffs = expiringBuffs();
  if (buffs.empty()) state.popup.close();
  else if (const auto list = state.list.lock()) list->DataProvider().Set(buffs);
}

}  // namespace

void ExpireCouponBuffPopupHelper::InitFlagOn() {
  kv_UserDB::AddEventListener<&Listener::onBuffs>(kv_EventType_Coupon::UPDATE_COUPON_BUFF, state.listener.get());
  kv_UserDB::AddEventListener<&Listener::onExpiring>(kv_EventType_Coupon::EXPIRE_COUPON, state.listener.get());
}

void ExpireCouponBuffPopupHelper::OpenPopup() {
  // While the popup is open, null stands in for new content, so a repeated event leaves the
  // present dialog and its list alone.
  kv_CoreLayerUI* content = IsOpen() ? nullptr : state.popup.open(kv_ConstVars::EXPIRECOUPONBUFF_RES_POPUP);
  if (!content) return;
  auto& list = content->FindCustomId_Safety<kv_ListControl>("list_expire_coupon");
  list.setItemRendererClass<kv_TileExpireCoupon>();
  list.DataProvider().Set(expiringBuffs());
  state.list = &list;
}

void ExpireCouponBuffPopupHelper::ClosePopup() { state.popup.close(); }

bool ExpireCouponBuffPopupHelper::IsOpen() { return state.popup.isOpen(); }

#include "game/items/store_question.h"

#include "ui/ui_mgr.h"

StoreQuestion::StoreQuestion() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { cancel(); }}));
}

void StoreQuestion::InitializedCall() {
  modeless = false;
  SetUseItemDetailView();
  onClick("btn_close", [this] { cancel(); });
  onClick("btn_confirm", [this] {  // it takes taps until it has faded out
    if (!kv_UIMgr::INST->isLeaving(GetID())) confirm();
  });
}

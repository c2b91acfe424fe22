#include "game/items/stores/store_question.h"

#include "ui/screens/unless_leaving.h"

void StoreQuestion::InitializedCall() {
  SetUseItemDetailView();
  onClick("btn_close", [this] { cancel(); });
  onClick("btn_confirm", kv_UnlessLeaving(*this, [this] { confirm(); }));
}

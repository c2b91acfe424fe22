/*
 * Shows the final notice over a game whose running scene has been left, and swallows the input
 * that reaches it. Open() keeps a weak reference to the one layer, which also answers
 * ServicesExpiredType() for the rest of the program. On entering, the layer wakes its screen,
 * fills it and then activates it. The message goes into a list of a single row, whose height is
 * measured beforehand on a throwaway tile and passed on through a shared variable.
 */
#include "game/login/steps/step_expired_services.h"

#include "base/stage_helper.h"
#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "game/login/login_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "platform/network.h"
#include "ui/core/list_collection_data.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/item_renderer.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

namespace {

constexpr std::string_view ROW_DOCUMENT = "media/ui/bin/itemrenderer/expired_services_tile.ui.xml";
constexpr int BELOW_TEXT = 50;

kv_Weak<Step_ExpiredServices>& overlay = *new kv_Weak<Step_ExpiredServices>;  // the engine holds it to the end
// Written by measureRow() and read when a tile is initialized, so the measuring has to come before
// the list gets its data. The starting value stands when the tile cannot be made.
int rowHeight = 250;

struct db_ExpiredService final : kv_IListCollectionData {
  explicit db_ExpiredService(std::string message) : m_desc(std::move(message)) {}
  std::string m_desc;
};

// Used for measuring and for showing alike, so that the measured height fits the label in the
// list.
void showWhole(kv_TextLabel& label, std::string_view message) {
  label.textGraphic().setAllowBigSizeBuffer(true);
  label.textGraphic().setTextEllipsis(false);
  label.setText(message);
}

// The one row is as high as the message, and the list scrolls.
class TileExpiredService final : public kv_TileControl {
  void InitializedCall() override {
    bind("id_desc", m_desc);
    setHeight(rowHeight);
    m_desc->setHeight(rowHeight);
  }
  void setData(kv_ListItem item) override {
    kv_TileControl::setData(item);
    const auto* shown = dataAs<db_ExpiredService>();
    showWhole(*m_desc, shown ? shown->m_desc : "");
  }
  kv_Ref<kv_TextLabel> m_desc;
};

void measureRow(std::string_view message) {
  const auto row = kv_UIMgr::INST->CreateUI_Immediately(ROW_DOCUMENT, nullptr, UILayerGroup::None);
  if (!row || !row->initialized()) return;
  auto& label = row->FindCustomId_Safety<kv_TextLabel>("id_desc");
  showWhole(label, message);
  // A text 430 high gives a row of 480.
  rowHeight = int(label.Field().textHeight()) + BELOW_TEXT;
  kv_UIMgr::INST->Destroy(row.get());
}

}  // namespace

void Step_ExpiredServices::Open(int service_type, const std::string& msg, const std::string& url) {
  if (overlay.lock()) return;
  const auto made = kv_Make<Step_ExpiredServices>(service_type, msg, url);
  // Set before Enter(), as entering already leaves the running scene: whoever asks
  // ServicesExpiredType() meanwhile must not get ELive. Step_RestoreDisconnecting::OnLeaving(),
  // for one, would put the player back.
  overlay = made.get();
  kv_EngineINST->Enter(made);
}

int Step_ExpiredServices::ServicesExpiredType() {
  const auto open = overlay.lock();
  return open ? open->m_serviceType : ELive;
}

Step_ExpiredServices::Step_ExpiredServices(int serviceType, std::string message, std::string url)
    : m_serviceType(serviceType),
      m_message(std::move(message)),
      m_url(std::move(url)),
      m_uniqueId(qd_LoginHelper::UniqueId()) {}

bool Step_ExpiredServices::OnEntering() {
  if (!kv_CoreScene::OnEntering()) return false;
  kv_EngineINST->LeaveRunning(true);
  qd_LoadingBarHelper::EndLoading();
  if (auto* screen = kv_UIMgr::INST->ckey_force_awake_immediately(UIFileCID::ExpiredServices, nullptr, false, true)) {
    // The screen is awake but not yet active here, so its texts and buttons are in place when it
    // is activated.
    fill(*screen);
    kv_UIMgr::INST->ckey_active(UIFileCID::ExpiredServices);
  }
  return true;
}

void Step_ExpiredServices::fill(kv_CoreLayerUI& screen) {
  screen.isPatternBG = true;
  screen.modeless = false;
  screen.FindCustomId_Safety<kv_TextLabel>("id_userid").setText(m_uniqueId);
  measureRow(m_message);
  auto& list = screen.FindCustomId_Safety<kv_ListControl>("id_desc");
  list.setItemRendererClass<TileExpiredService>();
  list.DataProvider().Set({kv_Make<db_ExpiredService>(m_message)});
  // A server without a page sends nothing, or "undefined"; the browser gets only web addresses.
  screen.DataFormContainer().setEventFormSource(
      {{this, [this] { platform::openUrl(m_url); }}, {this, [] { qd_Helper::exit(); }}});
}

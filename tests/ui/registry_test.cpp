/*
 * Plays the life of screens that are registered under an id: made on demand, kept awake when
 * closed, and put to sleep when too many are awake. Requests can be met at once or wait for a
 * document that is still loading, and callbacks note what became of them in the shared log. The
 * fixture registers one screen but does not write its document, so a test chooses whether loading
 * fails by calling writeShop or not. The tests also cover which windows close together, access to
 * controls and methods by name, and saving a layer.
 */
#include <stdexcept>

#include "data/enums/screen_ids.h"
#include "support/reports.h"
#include "ui/controls/color_panel.h"
#include "ui/core/property.h"
#include "ui/core/ui_helper.h"
#include "ui/screens/screen_helper.h"
#include "ui_stage.h"

namespace {

// Its table extends that of the base class by one method, which makes greet callable by name. The
// table is static and so built once, at the first call.
struct Greeter : kv_CoreLayerUI {
  std::string greet(const std::string& name) { return "hello " + name; }
  const kv_PropertyTable& properties() const override {
    static const kv_PropertyTable table(kv_CoreLayerUI::properties(), {kv_Property::method<&Greeter::greet>("greet")});
    return table;
  }
};

// Fails by an exception in the middle of its making, where the other failures here come from a
// missing document or an unknown id.
struct Throwing : kv_CoreLayerUI {
  void InitializedCall() override { throw std::runtime_error("no"); }
};

struct RegistryTest : UiStage {
  static constexpr UIFileCID SHOP = UIFileCID::StoreBuy;

  RegistryTest() { ui->ckey_registCid(SHOP, makeScreen<Greeter>, "shop.ui.xml", UILayerGroup::NORMAL); }
  // The panel lies inside a group, so that a path such as box.paint has two steps to resolve.
  void writeShop() {
    write("shop.ui.xml", uiDocument("width='80' height='40'",
                                    "<Component type='GROUP' customid='box'>"
                                    "<Component type='COLORPANEL' customid='paint'/></Component>"));
  }
  // The layer is looked at only when the code is 0, so a failed request may come without one.
  // "awake" means that the screen was made but not yet active when the callback ran.
  kv_Awakened logged(const std::string& name) {
    return [this, name](int code, kv_CoreLayerUI* layer) {
      log->add(name + ':' + (code != 0 ? "failed" : layer->IsActivated() ? "active" : "awake"));
    };
  }
  // Runs frames until something is logged. The log has to be empty before, or the condition holds
  // from the start and nothing is waited for; and one of the requests must log.
  void load() {
    turnsUntil([this] { return frame(), !log->text.empty(); });
  }

  // Screens 1 to count, opened one after the other, a second apart.
  std::vector<kv_Weak<kv_CoreLayerUI>> awaken(int count, int activeUpTo = 0, int pinnedUpTo = 0) {
    // Weak references let the test see which layers have ended without keeping them alive itself.
    std::vector<kv_Weak<kv_CoreLayerUI>> layers;
    for (int id = 1; id <= count; ++id) {
      ui->ckey_registCid(id, nullptr, "None", UILayerGroup::TOP);
      layers.emplace_back(ui->ckey_force_awake_immediately(id, nullptr, id <= activeUpTo, id <= pinnedUpTo));
      // The second between two screens gives each its own time of use, so it is clear which is the
      // oldest.
      frame(1000);
    }
    return layers;
  }
  // Ids count from 1 while the list counts from 0; each is followed by a space, as in "1 3 ".
  static std::string asleep(const std::vector<kv_Weak<kv_CoreLayerUI>>& layers) {
    std::string ids;
    for (std::size_t i = 0; i < layers.size(); ++i)
      if (!layers[i].lock()) ids += std::to_string(i + 1) + ' ';
    return ids;
  }
};

TEST_F(RegistryTest, AScreenIsMadeOnceAndAnewAfterItsSleep) {
  writeShop();
  // A second registration of the same id is refused, and the first document stays in force.
  EXPECT_FALSE(ui->ckey_registCid(SHOP, nullptr, "other.ui.xml", UILayerGroup::TOP));
  EXPECT_FALSE(ui->ckey_find(SHOP));
  const kv_Ref first = ui->ckey_active(SHOP, logged("first"));
  EXPECT_TRUE(ui->ckey_isActivated(SHOP));
  EXPECT_EQ(ui->ckey_findCidKey(first.get()), SHOP);
  // Closing leaves the screen awake, so the next request gets the same object. Its callback says
  // "awake" and not "active" because it runs before the screen is activated.
  ui->ckey_deActive(SHOP);
  EXPECT_EQ(ui->ckey_active(SHOP, logged("again")), first.get());
  ui->ckey_active(UIFileCID::Quest, logged("unknown"));
  EXPECT_EQ(log->take(), "first:awake again:awake unknown:failed");

  ui->ckey_force_sleep(SHOP);
  EXPECT_TRUE(first->IsGone());
  EXPECT_EQ(ui->ckey_findCidKey(first.get()), UIFileCID::None);
  // The screen ends without the registry being told, yet a lookup must find nothing rather than
  // the dead one.
  ui->Destroy(ui->ckey_active(SHOP));  // behind the registry's back
  EXPECT_FALSE(ui->ckey_find(SHOP));
  ui->ckey_active<Greeter>(SHOP, log.get(), [this](Greeter& screen) { log->add(screen.greet("you")); });
  EXPECT_EQ(log->take(), "hello you");
  EXPECT_TRUE(ui->ckey_isActivated(SHOP));
}

TEST_F(RegistryTest, AScreenThatFailedIsTriedAgain) {
  EXPECT_FALSE(ui->ckey_active(SHOP, logged("now")));
  EXPECT_EQ(log->take(), "now:failed");
  // The second try goes through the delayed path and asks for the screen to be opened. Both tries
  // read the file anew, hence two misses.
  ui->ckey_force_awake(SHOP, logged("later"), true), load();
  EXPECT_EQ(log->take(), "later:failed");
  EXPECT_EQ(misses->take(), "file:shop.ui.xml file:shop.ui.xml");
  writeShop();
  // The wish to open belonged to the request that failed, so the screen that is made now is awake
  // but not active.
  ui->ckey_force_awake_immediately(SHOP, logged("mended"));
  EXPECT_EQ(log->take(), "mended:awake");
  EXPECT_FALSE(ui->ckey_isActivated(SHOP));

  Reports reports;
  ui->ckey_registCid(UIFileCID::Quest, makeScreen<Throwing>, "None", UILayerGroup::TOP);
  // Two rounds show that the exception is turned into a failed answer and leaves the id ready for
  // another try.
  for (int tries = 0; tries < 2; ++tries) ui->ckey_active(UIFileCID::Quest, logged("throwing"));
  EXPECT_EQ(log->take(), "throwing:failed throwing:failed");
  EXPECT_NE(reports.take(), "");
}

// The layer exists as soon as it is requested, but a lookup finds nothing until its document has
// arrived. Later requests join the first one, get the same layer, and the wish of one of them to
// open it is kept.
TEST_F(RegistryTest, RequestsWaitForADocumentThatIsOnItsWay) {
  writeShop();
  const auto others = awaken(kv_UIMgr::MAX);
  const kv_Awakened once = logged("once");
  const kv_Ref layer = ui->ckey_force_awake(SHOP, once);
  qd_UIHelper::TryDispatchEvent_Safety(layer.get(), [this] { log->add("initialised"); });
  // The same callback object is handed in twice and must be called once.
  ui->ckey_force_awake(SHOP, once);
  EXPECT_EQ(ui->ckey_active(SHOP, logged("tap")), layer.get());
  EXPECT_FALSE(ui->ckey_find(SHOP));
  // Closing any screen starts the sleep pass. The screen on its way counts as awake, so with
  // kv_UIMgr::MAX others there is one too many: the oldest goes, not the one that is loading.
  ui->ckey_deActive(5);
  EXPECT_EQ(asleep(others), "1 ");
  load(), frame();
  EXPECT_EQ(log->take(), "once:awake tap:awake initialised");
  EXPECT_TRUE(ui->ckey_isActivated(SHOP));

  // A change of place ends it, and its wish to open.
  ui->ckey_force_sleep(SHOP);
  ui->ckey_force_awake(SHOP, logged("before"), true);
  // The request that was waiting is still answered, with "awake", but the screen is not opened by
  // the wish it carried.
  ui->DestoryForce();
  ui->ckey_force_awake(SHOP, logged("after")), load();
  EXPECT_EQ(log->take(), "before:awake after:awake");
  EXPECT_FALSE(ui->ckey_isActivated(SHOP));

  // Closing it takes that wish back too.
  ui->ckey_force_sleep(SHOP);
  ui->ckey_force_awake(SHOP, logged("closed"));
  ui->ckey_active(SHOP), ui->ckey_deActive(SHOP), load();
  EXPECT_EQ(log->take(), "closed:awake");
  EXPECT_FALSE(ui->ckey_isActivated(SHOP));
}

// The first callback ends the screen while another is still waiting. That one must hear of a
// failure instead of being given a layer that is gone.
TEST_F(RegistryTest, ACallbackMayPutItsScreenToSleep) {
  writeShop();
  ui->ckey_force_awake(
      SHOP, [this](int, kv_CoreLayerUI*) { ui->ckey_force_sleep(SHOP); }, true);
  ui->ckey_active(SHOP, logged("second")), load();
  EXPECT_EQ(log->take(), "second:failed");
  EXPECT_TRUE(ui->ActivatedUIs().empty());
}

// Up to 24 screens stay awake; beyond that the ones unused for longest go, except active and
// pinned ones. With 25 awake, closing 1 makes it the latest used, so 2 goes. With 26, looking up 2
// renews it, so 1 and 3 go. With 27 of which 26 are active, only 27 can go, though that leaves too
// many.
TEST_F(RegistryTest, TheSleepPass) {
  const struct {
    int awake, active, pinned, used, closed;
    const char* asleep;
  } cases[] = {{24, 0, 0, 0, 1, ""},      {25, 1, 0, 0, 1, "2 "},    {26, 0, 0, 2, 26, "1 3 "},
               {26, 2, 1, 0, 26, "3 4 "}, {27, 26, 0, 0, 27, "27 "}, {26, 0, 26, 0, 3, ""}};
  for (const auto& c : cases) {
    const auto layers = awaken(c.awake, c.active, c.pinned);
    // A lookup counts as use. Id 0 belongs to no screen, so in those cases nothing is renewed.
    ui->ckey_find(c.used);
    ui->ckey_deActive(c.closed);
    EXPECT_EQ(asleep(layers), c.asleep) << "case " << &c - cases;
    // The cases share their ids, so all screens of one must be asleep before the next makes them
    // anew.
    for (int id = 1; id <= c.awake; ++id) ui->ckey_force_sleep(id);
  }
  const auto layers = awaken(4, 3, 2);
  // Screen 3 ends although it is active; 1 and 2 stay because they are pinned.
  ui->DestoryForce();
  EXPECT_EQ(asleep(layers), "3 4 ");
}

TEST_F(RegistryTest, TheExitMarkEndsWithItsPopup) {
  writeShop();
  // While the mark is set, a screen is still made and its callback answered, but it is not opened.
  kv_UIMgr::setExistApplicationExit(open(uiDocument("")).get());
  ui->ckey_active(SHOP, logged("marked"));
  EXPECT_EQ(log->take(), "marked:awake");
  EXPECT_FALSE(ui->ckey_isActivated(SHOP));

  // A second one is never shown, and its end frees nothing.
  const auto second = open(uiDocument(""));
  kv_UIMgr::setExistApplicationExit(second.get());
  ui->Destroy(second.get());
  EXPECT_TRUE(kv_UIMgr::_existApplicationExit());

  ui->DestoryForce();
  EXPECT_FALSE(kv_UIMgr::_existApplicationExit());
  ui->ckey_active(SHOP);
  EXPECT_TRUE(ui->ckey_isActivated(SHOP));
}

// A screen that is not modeless takes the windows opened over it along when it closes. Spared are
// the one below, the icon that belongs to the place, the news that outlives pages, and a window
// opened just before the close.
TEST_F(RegistryTest, AScreenTakesTheWindowsOverItAlong) {
  writeShop();
  ui->ckey_registCid(UIFileCID::Quest, makeScreen<Greeter>, "None", UILayerGroup::TOP);
  const auto below = open<Greeter>(uiDocument("")), icon = open<Greeter>(uiDocument(""), UILayerGroup::TOP);
  icon->belongToPlace();
  ui->ckey_active(SHOP), ui->ckey_active(UIFileCID::Quest);
  const auto question = open<Greeter>(uiDocument(""), UILayerGroup::TOP);
  const auto news = open<Greeter>(uiDocument(""), UILayerGroup::TOP);
  news->outlivesPages = true;
  // These frames separate the windows opened so far from what follows. Further down, next is
  // opened with no frame before the close, which is why it stays while question goes.
  frame(), frame();
  ui->ckey_deActive(SHOP);
  EXPECT_TRUE(question->IsActivated()) << "what lets presses past it goes alone";

  ui->ckey_active(SHOP);
  ui->ckey_find(SHOP)->modeless = false;
  frame(), frame();
  const auto next = open<Greeter>(uiDocument(""), UILayerGroup::TOP);
  ui->ckey_deActive(SHOP);
  EXPECT_FALSE(ui->ckey_isActivated(UIFileCID::Quest));
  EXPECT_FALSE(question->IsActivated());
  for (const auto& stays : {below, icon, news, next}) EXPECT_TRUE(stays->IsActivated());

  ui->closeWindows(below.get());
  EXPECT_FALSE(next->IsActivated());
  ui->closeWindows();
  EXPECT_FALSE(below->IsActivated());
  EXPECT_TRUE(icon->IsActivated() && news->IsActivated());
}

TEST_F(RegistryTest, ControlsAndMethodsByName) {
  writeShop();
  EXPECT_FALSE(ui->ckey_processDataHandler(SHOP, "greet", "Ann").flag());
  kv_CoreLayerUI& shop = *ui->ckey_active(SHOP);
  EXPECT_EQ(ui->ckey_processDataHandler(SHOP, "greet", "Ann").text(), "hello Ann");
  // This name does not lead to a call that changes the screen: the answer is "false" and the
  // screen stays visible.
  EXPECT_EQ(ui->ckey_processDataHandler(SHOP, "visible", "false").text(), "false");
  EXPECT_TRUE(shop.visible());

  const auto inner = kv_ControlFactory::Create<kv_CoreLayerUI>();
  inner->Load_Immediately("shop.ui.xml");
  inner->SetCustomID("inner");
  shop.AddChild(inner), shop.RegisterControlId(inner.get());
  // A path is followed into a nested layer, so inner.paint finds the panel there. A group is no
  // such step: box.paint ends at the box itself. An unknown first step finds nothing.
  kv_CoreControl* paint = ui->ckey_findCustomID(SHOP, "inner.paint");
  ASSERT_EQ(paint, inner->FindCustomId("paint"));
  EXPECT_EQ(ui->ckey_findCustomID(SHOP, "box.paint"), shop.FindCustomId("box"));
  EXPECT_FALSE(ui->ckey_findCustomID(SHOP, "none.paint"));

  using namespace qd_UIHelper;
  EXPECT_EQ(SearchLayerComponentWith(paint), inner.get());
  EXPECT_EQ(SearchParentWithType(kv_EControlType::LAYER, *inner), &shop);
  EXPECT_EQ(GetComponentByID(shop, paint->GetID()), paint);
  // A point at 1 in the panel goes to (1 + 5) * 2 + 10 = 22. The left edge lies at 5 * 2 + 10 =
  // 20, so 19 misses, and 20 plus the unscaled width is still inside because the width is doubled
  // as well.
  shop.MoveTo(10, 0), inner->setScale_x(2), paint->MoveTo(5, 7);
  EXPECT_EQ(CalcWorldMatrix(*paint).transformVector({1, 1}).x, 22);
  EXPECT_TRUE(IsInTargetControl({20.0 + paint->width(), 7}, *paint));
  EXPECT_FALSE(IsInTargetControl({19, 7}, *paint));
}

TEST_F(RegistryTest, ASavedLayerReadsBack) {
  writeShop();
  const kv_Ref shop = ui->ckey_active(SHOP);
  qd_UIHelper::SetComponentPanelColorAll(*shop, 0xFF123456);
  std::filesystem::current_path(folder.path());  // where a path of the system leads
  EXPECT_FALSE(kv_UIMgr::SaveUI("new.ui.xml", *shop, false));
  // The layer is written once as text and once as binary, and each is read into a new layer, whose
  // panel must have the colour set above.
  for (const auto& [path, binary] : {std::pair("shop.ui.xml", false), {"shop.ui", true}}) {
    ASSERT_TRUE(kv_UIMgr::SaveUI(path, *shop, binary)) << path;
    const auto read = ui->CreateUI_Immediately<kv_CoreLayerUI>(path, UILayerGroup::TOP);
    EXPECT_EQ(read->FindCustomId_Safety<kv_ColorPanel>("paint").fillColor, 0xFF123456);
  }
}

}  // namespace

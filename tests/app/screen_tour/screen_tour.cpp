/*
 * Holds the steps that the parts of the tour are made of. see() waits until a screen is open and
 * calm, look() checks and photographs it, leave() closes it, and visit() joins these. look() also
 * searches the open layers for two kinds of broken button: those that show but answer nothing, and
 * those that are hidden but still answer. It notes the screens in m_seen, which the test compares
 * with the game's list at the end. arrive() has to run before the parts.
 */
#include "app/screen_tour/screen_tour.h"

#include "game/scenes/step_switching_screen.h"
#include "support/lost_context.h"
#include "support/robot/sight.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/simple_button.h"

namespace {

// Whose row or panel takes the tap.
constexpr std::string_view ANSWERED_AROUND[] = {"btn_category of InventoryNew",
                                                "btn_tile_mission of WorldmapMissionList", "btn_quest of QuestIcon",
                                                "_btn_normal of ChannelUI"};

// A button takes taps if it is enabled itself and every control around it is enabled and passes
// input on to its children. One disabled panel high above is enough to make it deaf.
bool takesTaps(const kv_CoreControl& button) {
  if (!button.inputenable || !button.IsEnable()) return false;
  for (const kv_CoreControl* around = button.Parent(); around; around = around->Parent())
    if (!around->inputchildren || !around->IsEnable()) return false;
  return true;
}

// The buttons that look as if they did something.
std::string deafButtons() {
  std::string names;
  for (kv_CoreLayerUI* const layer : sight::openLayers())
    sight::eachShown(*layer, [&](kv_CoreControl& control, int) {
      const bool isButton = dynamic_cast<kv_BitmapButton*>(&control) || dynamic_cast<kv_SimpleButton*>(&control);
      if (!isButton || !takesTaps(control) || control.hasEventListener(kv_EventType_UIEvent::CLICK)) return;
      const std::string name = sight::nameOf(control);
      // The names are compared by their ends, so "_btn_normal of ChannelUI" covers buttons with
      // anything before it.
      if (std::ranges::none_of(ANSWERED_AROUND, [&](auto known) { return name.ends_with(known); }))
        names += name + ", ";
    });
  return names;
}

// Those that nobody sees, and that answer all the same.
void nameHidden(kv_CoreControl& control, bool isShown, std::string& names) {
  // Once a control is hidden, all below it count as hidden, even if their own flag says visible.
  // That is why the state is handed down and the walk does not stop at hidden ones.
  isShown = isShown && control.visible();
  const bool isButton = dynamic_cast<kv_BitmapButton*>(&control) || dynamic_cast<kv_SimpleButton*>(&control);
  if (isButton && !isShown && takesTaps(control) && control.hasEventListener(kv_EventType_UIEvent::CLICK))
    names += sight::nameOf(control) + ", ";
  for (const auto& child : control.Children()) nameHidden(*child, isShown, names);
}

std::string hiddenButtons() {
  std::string names;
  for (kv_CoreLayerUI* const layer : sight::openLayers()) nameHidden(*layer, true, names);
  return names;
}

}  // namespace

std::span<const ScreenTour::Part> ScreenTour::parts() {
  // The order matters: the city ends at home, where the mission begins, and the end of service
  // comes last because nothing leads back from it. The table is static, so the span stays valid.
  static constexpr Part PARTS[] = {{"fellows", &ScreenTour::tourFellows},     {"hero", &ScreenTour::tourHero},
                                   {"stores", &ScreenTour::tourStores},       {"friends", &ScreenTour::tourFriends},
                                   {"guild", &ScreenTour::tourGuild},         {"news", &ScreenTour::tourNews},
                                   {"community", &ScreenTour::tourCommunity}, {"town", &ScreenTour::tourHomeTown},
                                   {"world", &ScreenTour::tourWorld},         {"city", &ScreenTour::tourCity},
                                   {"mission", &ScreenTour::tourMission},     {"party", &ScreenTour::tourPartyMission},
                                   {"end", &ScreenTour::endOfService}};
  return PARTS;
}

void ScreenTour::arrive() {
  // The account must exist before a session is opened for it, and the arguments must be set before
  // the start is pressed. Hazel joins once ann is in.
  server.add("ann", "veteran").m_nPoints = 1000;
  rig().arguments = {"--from-browser", server->openSession("ann"), "2", "ann's id"};
  pressStart();
  agreeToTerms();
  awaitLogin("ann");
  m_hazel.emplace(server, "hazel", "neighbour");
  wait(500);
}

void ScreenTour::see(Id screen, Where where) {
  constexpr int OPENING_MS = 300;
  // A screen can already be open while the switch to it still runs, so both are awaited. Then
  // input must be free, and 300 ms pass for the opening movement.
  until([&] { return isOpen(screen) && !client().FindFromClass<Step_SwitchingScreen>(); }, PATIENCE_MS, where);
  awaitFreeInput();
  wait(OPENING_MS, where);
  look(sight::nameOf(screen), {screen}, where);
}

void ScreenTour::leave(Id screen, Where where) {
  back(where);
  until([&] { return !isOpen(screen); }, PATIENCE_MS, where);
  check();
}

void ScreenTour::leave(Id screen, const Target& button) {
  constexpr int CLOSING_MS = 300;
  // The back key is pressed although it should do nothing. The 300 ms give a wrong closing time to
  // show, and only then is the button tapped.
  back(button.where);
  wait(CLOSING_MS, button.where);
  EXPECT_TRUE(isOpen(screen)) << "The back key closes " << sight::nameOf(screen);
  tap(button);
  until([&] { return !isOpen(screen); }, PATIENCE_MS, button.where);
  check();
}

void ScreenTour::visit(Id screen, const std::string& button, Where where) {
  see(screen, where);
  if (button.empty()) leave(screen, where);
  else leave(screen, {screen, button, where});
}

void ScreenTour::look(const std::string& name, std::initializer_list<Id> screens, Where where) {
  for (const Id screen : screens) {
    EXPECT_TRUE(isOpen(screen)) << sight::nameOf(screen) << " at line " << where.line();
    // A screen is noted even when the expectation above fails, so the final check does not report
    // it a second time.
    m_seen.insert(int(screen));
  }
  // Both searches give an empty string when they find nothing; otherwise the failure lists the
  // buttons by name.
  EXPECT_EQ(deafButtons(), "") << name;
  EXPECT_EQ(hiddenButtons(), "") << name;
  if (!takesPictures) return;
  m_sheet.add(name, *picture(name, where));
  constexpr int A_FEW_DIGITS = 1000;  // money may be counting up
  // This comes after the return above, so without pictures the context is not lost either.
  if (losesContext) EXPECT_LT(differencesAfterALostContext(*this, name), A_FEW_DIGITS) << name;
}

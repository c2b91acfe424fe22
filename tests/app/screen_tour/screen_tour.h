#pragma once

#include <set>
#include <span>

#include "data/enums/screen_ids.h"
#include "game/menu/navi_handler.h"
#include "support/journeys/channel_robot.h"
#include "support/journeys/contact_sheet.h"
#include "support/peer.h"
#include "support/robot/pictures.h"
#include "ui/ui_mgr.h"

// Opens each screen where it belongs and with the data that its feature gives it, looks at it, and leaves it:
//   navigation().OnUI_Reinforce();
//   see(Id::Reinforce);
//   wake(Id::Reinforce_Target), visit(Id::Reinforce_Target);
//   leave(Id::Reinforce);
// The player came from the portal's page, so the premium store and the community are open.
class ScreenTour : public ChannelRobot {
 public:
  explicit ScreenTour(const RigOptions& options) : ChannelRobot(options, {"use_pyx_login", "use_netcafe"}) {}

  bool losesContext = false;  // at each screen
  bool takesPictures = true;

  void arrive();

  void tourFellows();
  void tourHero();
  void tourStores();
  void tourFriends();
  void tourGuild();
  void tourGuildHall();
  void tourNews();
  void tourCommunity();
  void tourHomeTown();
  void tourWorld();
  void tourCity();
  void tourMission();
  void tourPartyMission();
  void endOfService();

  struct Part {
    std::string_view name;
    void (ScreenTour::*play)();
  };
  static std::span<const Part> parts();  // all of these, in the order of the tour

  bool hasSeen(UIFileCID screen) const { return m_seen.contains(int(screen)); }
  void saveSheets() const { m_sheet.save(pictureFolder() / "sheet"); }

 private:
  using Id = UIFileCID;

  Account& account() { return server.account("ann"); }
  static NaviHandler& navigation() { return NaviHandler::INSTANCE(); }

  template <class Screen, class Prepare>
  static void wake(Id id, Prepare prepare) {
    kv_UIMgr::INST->ckey_active<Screen>(id, kv_UIMgr::INST, prepare);
  }
  static void wake(Id id) { kv_UIMgr::INST->ckey_active(id); }
  template <class Screen>
  static Screen& screen(Id id) {
    return dynamic_cast<Screen&>(*kv_UIMgr::INST->ckey_find(id));
  }

  void see(Id screen, Where where = Where::current());                                    // which is opening
  void leave(Id screen, Where where = Where::current());                                  // by the back key
  void leave(Id screen, const Target& button);                                            // which ignores that key
  void visit(Id screen, const std::string& button = "", Where where = Where::current());  // sees and leaves it
  void enterMission(std::string_view name);
  void awaitHome();
  void look(const std::string& name, std::initializer_list<Id> screens, Where where = Where::current());

  std::optional<Peer> m_hazel;  // another player
  std::set<int> m_seen;
  ContactSheet m_sheet;
};

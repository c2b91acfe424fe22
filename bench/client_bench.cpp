#include <spawn.h>
#include <sys/wait.h>

#include <array>
#include <filesystem>
#include <fstream>
#include <map>
#include <numeric>
#include <thread>

#include "app/features.h"
#include "app/screen_tour/screen_tour.h"
#include "client_meter.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/items/item_tables.h"
#include "forge/publishing/publish.h"
#include "forged_sample.h"
#include "game/actors/skills/skill_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/step_hometown.h"
#include "platform/files.h"
#include "platform/gpu/gpu_switch.h"
#include "platform/system/memory.h"
#include "player/fellows/fellow_model.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/item_messages.h"
#include "support/journeys/mission_robot.h"
#include "support/robot/sight.h"
#include "support/stages/offscreen.h"
#include "ui/ui_mgr.h"
#include "vserver/actors/monster.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"

// The real client against the sample's servers, each line with its goal. With a NAME it measures one alone:
//   cmake --preset bench && cmake --build --preset bench --target client_bench && build/release/bench/client_bench
// Mesa's null driver takes every call and draws nothing, except where the software renderer is what is measured. The
// client's log goes to client_bench.log beside the program.

namespace {

void report(const std::string& what, double found, double goal, const char* unit) {
  fmt::print("{:<58} {:>9.2f} {:<12} goal {:>6.4g} {}\n", what, found, unit, goal, found <= goal ? "" : "MISSED");
  std::fflush(stdout);
}

// The client installs the sample, as it does for a player, and so has it in the form that is read soonest.
RigOptions installed() {
  const std::string patch = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "patch";
  publishContent(forgedSample(), patch);
  return {.patchFolder = patch};
}

// What this program prints with those arguments, line by line.
template <std::size_t N>
std::vector<std::array<double, N>> runAgain(const std::string& arguments) {
  const std::string program = std::filesystem::read_symlink("/proc/self/exe");
  FILE* const child = popen((program + ' ' + arguments).c_str(), "r");
  std::vector<std::array<double, N>> lines;
  const auto read = [&](double& number) { return std::fscanf(child, "%lf", &number) == 1; };
  for (std::array<double, N> line; std::ranges::all_of(line, read);) lines.push_back(line);
  if (pclose(child) != 0) throw std::runtime_error(arguments + " failed");
  return lines;
}

// Of a part that prints the same lines in every process. What else the machine does can only add to a cost: so the
// least of a few processes counts.
template <std::size_t N>
std::vector<std::array<double, N>> leastOf(const std::string& part) {
  constexpr int RUNS = 4;
  auto least = runAgain<N>(part);
  for (int run = 1; run < RUNS; ++run) {
    const auto lines = runAgain<N>(part);
    if (lines.size() != least.size()) throw std::runtime_error(part + " differs from run to run");
    for (std::size_t i = 0; i < lines.size(); ++i)
      std::ranges::transform(lines[i], least[i], least[i].begin(), std::ranges::min);
  }
  return least;
}

void printFrames(const FrameMeter& meter) {
  for (std::size_t i = 0; i < meter.ms().size(); ++i)
    fmt::print("{} {} {}\n", meter.ms()[i], meter.allocations()[i], meter.drawCalls()[i]);
}

void reportFrames(const std::string& where, const std::string& part) {
  std::vector<double> ms, allocations, drawCalls;
  for (const auto& [time, blocks, calls] : leastOf<3>(part))
    ms.push_back(time), allocations.push_back(blocks), drawCalls.push_back(calls);
  const double allocating = 1 - double(std::ranges::count(allocations, 0.0)) / double(allocations.size());
  report(where + ", median frame", FrameMeter::quantile(ms, 0.5), 1, "ms");
  report(where + ", 99 of 100 frames", FrameMeter::quantile(ms, 0.99), 1, "ms");
  report(where + ", worst frame", FrameMeter::quantile(ms, 1), 1, "ms");
  report(where + ", allocations in the median frame", FrameMeter::quantile(allocations, 0.5), 0, "");
  report(where + ", frames with an allocation", allocating * 100, 0, "%");
  report(where + ", draw calls", FrameMeter::quantile(drawCalls, 0.5), 60, "");
  report(where + ", most draw calls", FrameMeter::quantile(drawCalls, 1), 60, "");
}

// --- The start ---

bool showsPicture(platform::DisplayContainer& parent) {
  return std::ranges::any_of(parent.children(), [](const auto& child) {
    if (const auto* view = dynamic_cast<platform::BitmapView*>(child.get())) return view->bitmap && view->alpha > 0;
    auto* const inner = dynamic_cast<platform::DisplayContainer*>(child.get());
    return inner && showsPicture(*inner);
  });
}

// As main() begins. It ends the process with the frame that shows the first logo, and tells the two times. The
// first window loads the driver, which is told apart.
[[noreturn]] void startToLogo(double startMs) {
  platform::useLargePages();
  if (const char* folder = std::getenv("CLIENT_APP_FOLDER")) platform::setAppFolder(folder);
  const double before = processMs();
  const auto window =
      kv_Make<platform::Window>("client", kv_Vars::NO_SCALE_SCREEN_WIDTH, kv_Vars::NO_SCALE_SCREEN_HEIGHT);
  const double driver = processMs() - before;
  const auto stage = kv_Make<platform::Stage>(window->width(), window->height(), kv_Make<platform::GpuLayer>(window));
  const platform::Input input(stage);
  const platform::NetworkWatch network;
  platform::setFrame(60, [&] {
    stage->frame();
    if (!showsPicture(*stage)) return;
    fmt::print("{} {}\n", clockMs(CLOCK_MONOTONIC) - startMs, processMs() - driver);
    std::fflush(stdout);
    std::_Exit(0);
  });
  stage->addChild(kv_Make<code_tessel>());
  platform::setActive(true);
  std::exit(platform::run());
}

void logo() {
  const FreshFolder folder;
  const WebServer web;
  web.prepareClient(folder.path());
  setenv("CLIENT_APP_FOLDER", folder.path().c_str(), 1);
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  std::vector<double> real, busy;
  for (int i = 0; i < 15; ++i)
    for (const auto& [sinceStart, processor] : runAgain<2>(fmt::format("logo-from {}", clockMs(CLOCK_MONOTONIC))))
      real.push_back(sinceStart), busy.push_back(processor);
  report("Process start to the first logo, processor time apart from the driver", FrameMeter::quantile(busy, 0.5), 200,
         "ms");
  report("Process start to the first logo, quickest", FrameMeter::quantile(real, 0), 200, "ms");
  report("Process start to the first logo, median", FrameMeter::quantile(real, 0.5), 200, "ms");
}

double sum(const std::vector<double>& values) { return std::accumulate(values.begin(), values.end(), 0.0); }

void arrival() {
  SigningRobot robot(installed());
  ClientRig& rig = robot.rig();
  rig.launch();
  while (!rig.awaitsTap()) rig.step(500);
  FrameMeter meter(robot);
  const auto until = [&](const std::function<bool()>& condition) {
    const double start = clockMs(CLOCK_MONOTONIC);
    meter.forget();
    while (!condition()) meter.frame();
    return clockMs(CLOCK_MONOTONIC) - start;
  };
  robot.tapAt({10, 10});
  const double realLogin = until([&] { return rig.hasStarted(); });
  const double login = sum(meter.ms());
  until([&] { return !robot.client().IsLock_Input(); });
  robot.submit("veteran", SampleServer::PASSWORD);
  const double realTown = until([&] { return !qd_LoadingBarHelper::NowLoading() && Step_Hometown::running(); });
  const double town = sum(meter.ms());
  report("Tap on the title to the login screen", login, 250, "ms");
  report("Login to the standing town", town, 250, "ms");
  report("Both", login + town, 500, "ms");
  report("Both, real time", realLogin + realTown, 500, "ms");
}

// --- Places ---

void homeFrames() {
  TownRobot robot;
  robot.signIn("veteran");
  const platform::WindowDrawing drawing(true);
  FrameMeter meter(robot);
  meter.frames(1000);
  meter.forget();
  meter.frames(1000);
  printFrames(meter);
}
void homeTown() { reportFrames("Home town", "home-frames"); }

double residentMB() {
  std::ifstream file("/proc/self/statm");
  double all = 0, resident = 0;
  file >> all >> resident;
  return resident * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

// What the driver takes when it opens a context is not the client's, and the null driver keeps no textures.
void standing() {
  const double before = residentMB();
  offscreenWindow(64, 64)->dispose();
  auto probe = std::make_optional<Offscreen>(64, 64);
  const double driver = residentMB() - before;
  probe.reset();
  TownRobot robot;
  robot.signIn("veteran");
  const platform::WindowDrawing drawing(true);
  FrameMeter meter(robot);
  meter.frames(100);
  report("Standing in the town, memory", residentMB() - driver, 200, "MB");

  std::vector<double> shares;  // of each second: what else the machine does can only add
  for (int second = 0; second < 10; ++second) {
    const double start = processMs(), others = meter.othersMs();
    for (int i = 0; i < 60; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(FrameMeter::FRAME_MS));
      meter.frame();
    }
    shares.push_back((processMs() - start - (meter.othersMs() - others)) / 1000 * 100);
  }
  report("Standing in the town, processor time of all threads", meter.quantile(shares, 0), 3, "% of a core");
  report("The same, median second", meter.quantile(shares, 0.5), 3, "% of a core");
}

// --- Screens ---

// Takes the worst frame of each screen's opening, which lasts until the next one opens. What a place opens behind the
// loading screen counts from its end.
class OpeningMeter final : public kv_IBase {
 public:
  explicit OpeningMeter(Robot& robot) : m_meter(robot) {
    robot.rig().stage().add<&OpeningMeter::onFrame>(platform::Stage::ENTER_FRAME, this, AFTER_THE_CLIENT);
    m_meter.sinceLastCall();
  }

  // The first time and the second; 0 for a time that has not been.
  void print() {
    for (const ScreenDef& row : gameScreens()) {
      std::vector<double>& costs = m_screens[int(row.id)].costs;
      costs.resize(2);
      fmt::print("{} {} {}\n", int(row.id), costs[0], costs[1]);
    }
  }

 private:
  static constexpr int AFTER_THE_CLIENT = -1;
  static constexpr int FRAMES = 15;  // as long as the tour looks at a screen before it goes on
  struct Screen {
    std::vector<double> costs;  // of each opening
    bool isOpen = false;
  };

  void onFrame() {
    const double cost = m_meter.sinceLastCall();
    std::vector<Screen*> opened;
    for (const ScreenDef& row : gameScreens()) {
      Screen& screen = m_screens[int(row.id)];
      const bool isOpen = sight::openScreen(row.id) && (screen.isOpen || !qd_LoadingBarHelper::NowLoading());
      if (isOpen && !screen.isOpen) opened.push_back(&screen), screen.costs.push_back(0);
      screen.isOpen = isOpen;
    }
    if (!opened.empty()) m_latest = std::move(opened), m_frames = 0;
    if (++m_frames <= FRAMES)
      for (Screen* const screen : m_latest) screen->costs.back() = std::max(screen->costs.back(), cost);
    m_meter.sinceLastCall();
  }

  FrameMeter m_meter;
  std::map<int, Screen> m_screens;
  std::vector<Screen*> m_latest;
  int m_frames = 0;  // since these have opened
};

// Prints what each costs where it belongs, with its data.
void openScreens() {
  ScreenTour tour(installed());
  tour.takesPictures = false;
  tour.arrive();
  const platform::WindowDrawing drawing(true);
  tour.wait(1000);  // the town is drawn for the first time
  const auto meter = kv_Make<OpeningMeter>(tour);
  tour.step();  // else what stands there already would open with the first screen
  for (const ScreenTour::Part& part : ScreenTour::parts())
    for (int times = 0; times < 2; ++times) (tour.*part.play)();
  meter->print();
}

void screens() {
  const auto openings = leastOf<3>("open-screens");  // each opens for the first time only once in a process
  for (const std::size_t time : {1, 2}) {
    std::vector<std::pair<double, int>> costs;
    for (const auto& opening : openings) costs.emplace_back(opening[time], int(opening[0]));
    std::ranges::sort(costs, std::greater());
    report(time == 1 ? "Opening a screen, the first time" : "Opening a screen again", costs.at(0).first,
           time == 1 ? 16 : 4, "ms");
    for (const auto& [cost, id] : std::span(costs).first(12))
      fmt::print("  {} {:.2f} ms\n", UIFileCID::names().name(id), cost);
  }
}

void addWalkers(CityRobot& robot, int count) {
  constexpr int SPEED = 15;  // so slow that all of them walk to the end
  const kv_Vector3D middle = Step_MetroPolis::running()->Player()->CurPos();
  for (int i = 0; i < count; ++i) {
    const std::uint32_t uid = kv_UID_RANGE::NET_RANGE_START + 0x5000 + std::uint32_t(i);
    const kv_Point place{middle.x - 270 + i % 10 * 50, middle.y - 80 + i / 10 * 30};
    CPacket_USER_NOTIFY notice;
    CUserData& user = notice.m_UserData;
    user.m_ActorBasicInfo = {.m_cid = 1, .m_uid = uid, .m_vPos = place, .m_nMoveSpeed = SPEED};
    user.m_nClass = ClassCID::names().value("swordsman");
    user.m_sLevel = user.m_sClassLevel = user.m_sGender = 1;
    user.m_wstrUserName = "walker " + std::to_string(i);
    robot.server.push("veteran", notice);
    robot.server.push(
        "veteran",
        CPacket_MOVE_NOTIFY{
            .m_UserUID = uid, .m_vCurPos = place, .m_vDestPos = {place.x + 300, place.y}, .m_nMoveSpeed = SPEED});
    robot.step();
  }
}

void metropolisFrames() {
  CityRobot robot;
  robot.signIn("veteran");
  robot.goToCity();
  addWalkers(robot, 50);
  robot.wait(3000);  // the title goes
  const platform::WindowDrawing drawing(true);
  FrameMeter meter(robot);
  meter.frames(100);
  meter.forget();
  meter.frames(400);
  printFrames(meter);
}
void metropolis() { reportFrames("Metropolis, 50 users", "metropolis-frames"); }

// --- A battle ---

struct Battle : MissionRobot {
  static constexpr int ACTORS = 60;

  Battle() {
    server.account("veteran").m_vecClearedMission.push_back(
        {.m_ncid = kv_ConstVars::TRANSFORMERDRAGORNBORN_TRANSFORM_QUALIFICATION_CLEAR_MISSION_CID});  // for its gauge
    begin("bog_01");
    int present = 0;
    vs_VirtualServer::INST().EntityFactory()->forEachActor([&](vs_ActorEntity&) { ++present; });
    addMonsters(ACTORS - present);
    kv_Vars::AutoBattleMode = 2;
    player().ActivateBattleController(true);
  }

  static void addMonsters(int count) {
    const vs_VirtualServer& server = vs_VirtualServer::INST();
    const kv_Vector3D start = player().CurPos();
    const int kinds[] = {MonsterCID::names().value("wolf"), MonsterCID::names().value("bog_sprite")};
    for (int i = 0; i < count; ++i) {  // two bands that face each other; the hero's is friendly
      const int alliance = i % 2 ? AllianceType::Red : AllianceType::Blue;
      const int x = int(start.x) + 60 + i % 10 * 50, y = int(start.y) - 120 + i / 10 * 50;
      server.EntityFactory()->Register(qdvs_EntityHelper::CreateMonster(0, kinds[i / 2 % 2], 8, alliance, 0,
                                                                        MonsterSpawnGradeType::Normal, x, y, 1, 0, 0),
                                       true);
    }
  }

  void frames(FrameMeter& meter, int count) {
    const int skills[] = {SkillCID::names().value("cleave"), SkillCID::names().value("shield_wall")};
    while (count-- > 0) {
      if (++m_frames % 60 == 0) kv_SkillHelper::LaunchUserSkill(skills[m_frames / 60 % 2], player().ID());
      vs_VirtualServer::INST().EntityFactory()->forEachActor([](vs_ActorEntity& actor) { actor.SetUndying(true); });
      meter.frame();
    }
  }

 private:
  int m_frames = 0;
};

void battleFrames() {
  Battle robot;
  const platform::WindowDrawing drawing(true);
  FrameMeter meter(robot);
  // Until the fight has shown what it shows: each number of a cool-down takes memory once, and so do more effects than
  // ever before. The first question for mail lies in it, too, which comes once a minute.
  robot.frames(meter, 7500);
  meter.forget();
  robot.frames(meter, 2000);
  printFrames(meter);
}
void battle() { reportFrames("Battle, 60 actors", "battle-frames"); }

// Real time counts here, and on a busy machine it is mostly the others'. With all processors to itself a frame takes no
// less than its processor time divided by their number.
void drawnBattle() {
  Battle robot;
  const platform::WindowDrawing drawing(true);
  FrameMeter meter(robot);
  robot.frames(meter, 1000);
  meter.forget();
  std::vector<double> real, all;
  for (int i = 0; i < 300; ++i) {
    const auto start = std::chrono::steady_clock::now();
    const double before = processMs();
    robot.frames(meter, 1);
    real.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    all.push_back(processMs() - before);
  }
  report("Drawn battle, median frame, real time", meter.quantile(real, 0.5), 1000 / 60.0, "ms");
  report("Drawn battle, quickest tenth, real time", meter.quantile(real, 0.1), 1000 / 60.0, "ms");
  report("Drawn battle, thread's processor time", meter.quantile(meter.ms(), 0.5), 1000 / 60.0, "ms");
  report("Drawn battle, all threads' processor time", meter.quantile(all, 0.5), 8 * 1000 / 60.0, "ms");
}

// --- A hundred times the sample's things ---

void addItems(int count) {
  std::vector<ItemCID> kinds;
  for (const kv_ItemBaseInfoType& row : kv_DataFactory::ItemBaseInfo())
    if (row.m_eStack_MaxCNT_Type == ItemStackMaxType::Stack_99) kinds.push_back(row.m_cidKey);
  CPacket_UPDATE_ITEM_S_NOTIFY notice;
  for (int i = 0; i < count; ++i)
    notice.m_ItemDataVec.push_back({kinds[std::size_t(i) % kinds.size()], 1000000 + std::uint32_t(i), 1 + i % 5});
  kv_UserDB::ItemModel().UpdateStackableItemList(notice);
}

void addFellows(int count) {
  for (int i = 0; i < count; ++i) {
    CFellowData fellow;
    fellow.m_FellowUID = 1000000 + std::uint32_t(i), fellow.m_FellowCID = FellowCID::names().value("bram");
    fellow.m_ClassCID = kv_DataFactory::Fellow().Get(fellow.m_FellowCID)->m_cidFellow_Basic_Class;
    fellow.m_sLevel = short(1 + i * 7 % 20), fellow.m_sClassLevel = short(1 + i % 5);
    kv_UserDB::FellowModel().AddFellowData(fellow);
  }
}

void large() {
  constexpr int FEW = 30, MANY = 100 * FEW;
  TownRobot robot(installed());
  robot.signIn("veteran");
  FrameMeter meter(robot);
  const auto opening = [&](UIFileCID screen) {
    std::vector<double> costs;
    for (int i = 0; i < 15; ++i) {
      meter.forget();
      meter.frame([&] { kv_UIMgr::INST->ckey_active(screen); });
      meter.frames(5);
      costs.push_back(sum(meter.ms()));
      meter.frame([&] { kv_UIMgr::INST->ckey_force_sleep(screen); });
      meter.frames(5);
    }
    return meter.quantile(costs, 0.1);
  };
  const auto both = [&] { return std::pair(opening(UIFileCID::InventoryNew), opening(UIFileCID::FellowInfo)); };
  addItems(FEW), addFellows(FEW);
  const auto [fewItems, fewFellows] = both();
  robot.expect(Trouble::LABEL, "data_");  // the places of so many fellows
  addItems(MANY), addFellows(MANY);
  const auto [manyItems, manyFellows] = both();
  report("The bag with 3,000 items, to one with 30", manyItems / fewItems, 100, "times");
  report("Fellows' page with 3,000 fellows, to one with 30", manyFellows / fewFellows, 100, "times");
}

// --- All of them ---

struct Row {
  std::string_view name;
  void (*measure)();
  bool draws = false;
  bool isPart = false;  // of another row, which runs it
};
constexpr Row ROWS[] = {
    {"logo", logo},
    {"arrival", arrival},
    {"standing", standing},
    {"screens", screens},
    {"open-screens", openScreens, false, true},
    {"large", large},
    {"home", homeTown},
    {"home-frames", homeFrames, false, true},
    {"metropolis", metropolis},
    {"metropolis-frames", metropolisFrames, false, true},
    {"battle", battle},
    {"battle-frames", battleFrames, false, true},
    {"drawn", drawnBattle, true},
};

void measureHere(const Row& row) {
  platform::useLargePages();  // as main() does
  if (!row.draws) setenv("GALLIUM_NOOP", "true", 0), setenv("GALLIUM_THREAD", "0", 0);
  row.measure();
}

// In a process of its own, as nothing then is warm or left from the row before.
bool failsApart(const Row& row) {
  if (row.isPart) return false;
  std::string program = std::filesystem::read_symlink("/proc/self/exe"), name(row.name);
  char* const command[] = {program.data(), name.data(), nullptr};
  pid_t id = 0;
  int status = 0;
  if (posix_spawn(&id, program.c_str(), nullptr, nullptr, command, environ) != 0) return true;
  waitpid(id, &status, 0);
  return status != 0;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2) return std::ranges::count_if(ROWS, failsApart) > 0;
  if (argc > 2) startToLogo(std::stod(argv[2]));
  const auto row = std::ranges::find(ROWS, std::string_view(argv[1]), &Row::name);
  if (row == std::end(ROWS)) return fmt::print(stderr, "there is no \"{}\"\n", argv[1]), 2;
  if (!std::freopen((std::filesystem::read_symlink("/proc/self/exe").string() + ".log").c_str(), "a", stderr)) return 1;
  try {
    measureHere(*row);
  } catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());  // a part's output is read, and not seen
    fmt::print("{} failed: {}\n", row->name, error.what());
    return 1;
  }
}

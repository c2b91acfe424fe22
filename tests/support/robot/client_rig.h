#pragma once

#include <functional>
#include <optional>
#include <span>

#include "app/code_tessel.h"
#include "engine/vars.h"
#include "fresh_folder.h"
#include "platform/clock.h"
#include "platform/gpu/gpu_switch.h"
#include "platform/input/input.h"
#include "platform/network.h"
#include "platform/system/facts.h"
#include "server/web_server.h"
#include "ui/screens/screen_def.h"

struct RigOptions {
  int width = kv_Vars::NO_SCALE_SCREEN_WIDTH, height = kv_Vars::NO_SCALE_SCREEN_HEIGHT;  // of the window
  bool phone = false;
  std::span<const ScreenDef> screens;  // the test's own: with ids from 1000 on, or as stand-ins for the game's
  bool isSeen = false;      // its pixels count. Else `./test` as a whole leaves out the GPU, and with it all pictures
  std::string patchFolder;  // a published one: the client has no content, and installs that. Else nothing is to patch
};

// The robot's lower half: the real client on the forged sample, run as main() runs it, in a window that nobody sees,
// with fresh storage, seeded dice and a clock that moves only by steps.
class ClientRig {
 public:
  static constexpr int FRAME_MS = 20;

  explicit ClientRig(const RigOptions& options);
  ~ClientRig();

  void launch();  // the logos begin; after end() on the same storage
  bool awaitsTap() const;
  bool hasStarted() const;        // the first scene runs, and the loading screen has gone
  std::optional<int> exitCode();  // once the client has asked for its end; then all hear of the exit
  void end();

  // Waits for real work, moves the clock by a frame, polls, and runs the frame. False when real work never ends.
  bool step(int ms = FRAME_MS);
  kv_Ref<platform::Bitmap> draw();  // a frame for real, in which no time passes; null without a GPU
  bool isBlind() const { return m_blind.has_value(); }

  std::vector<std::string> arguments;        // of the command line, at each launch
  std::vector<std::function<void()>> polls;  // in every step, such as a server's
  bool waitsForNetwork = true;               // false: time runs past an answer that the test holds back
  std::function<bool(int ms)> mayPass;       // time; a step polls until it says so. Such as beside another process

  code_tessel* client() const { return m_client.get(); }  // null before launch() and after end()
  platform::Stage& stage() const { return *m_stage; }
  WebServer& web() { return m_web; }
  const std::string& folder() const { return m_folder.path(); }  // the application's, with storage/ in it
  platform::Input& input() { return m_input; }
  const RigOptions& options() const { return m_options; }

 private:
  bool finishRealWork();
  void poll();

  const RigOptions m_options;
  const platform::Facts m_factsBefore = platform::facts();
  FreshFolder m_folder;
  platform::TestClock m_clock;
  platform::WindowDrawing m_noDrawing{false};
  std::optional<platform::BlindGpu> m_blind;
  platform::NetworkWatch m_network;
  WebServer m_web;
  kv_Ref<platform::Stage> m_stage;
  platform::Input m_input;
  kv_Ref<code_tessel> m_client;
};

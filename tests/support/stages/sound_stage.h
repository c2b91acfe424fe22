/*
 * Writes a folder of tables and MP3 files, loads them through the real data and resource
 * factories, and builds the sound manager, juggler and ducker on top. Tests start sounds on these
 * objects, let time pass with run, and read the outcome with percent and heard. The factories and
 * the local storage are process-wide, so the destructor resets them after disposing of the three
 * objects.
 */
#pragma once

#include <fmt/format.h>

#include "base/events/event_helper.h"
#include "base/time/tween.h"
#include "data/data_factory.h"
#include "files/domain.h"
#include "files/local_storage.h"
#include "fresh_folder.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/trace.h"
#include "resource/resource_factory.h"
#include "sound/ducking.h"
#include "sound/sound_manager.h"
#include "sound/sound_reset.h"
#include "sound/sound_resource.h"
#include "support/turns.h"

// The sound managers as the client runs them, without the client: a few silent sounds, passing by the test clock.
class SoundStage {
 public:
  static constexpr int FRAME_MS = 10;
  // The pieces, the ambiences and the two that are heard from afar last 3 s, all others 0.5 s.
  enum : int {
    // The low 16 bits are the row's key in its table, and the higher bits tell the tables apart:
    // 65537 is row 1 of the voices, 131073 row 1 of the effects, and 196672 row 64 of the common
    // sounds. New names must keep in step with the rows in writeContent.
    TOWN = 1,
    FIELD,
    MENU,
    VOICE = 65537,
    CALL,
    CLICK = 131073,
    BELL,
    NEAR,
    BIRDS,
    WIND,
    RANDOM,
    ODD,
    DAMAGED,
    MISSING,
    NO_FILE,
    FAR,
    SUMMON = 196672
  };

  SoundStage() {
    platform::setStorageFolder(folder.path() + "/storage");
    // The files must be in place before the tables are loaded from them below.
    writeContent();
    kv_DOMAIN::SetFolders(folder.path() + "/", "");
    platform::setTrace([](std::string_view) {});  // of all the tables that are missing
    bool hasTables = false;
    kv_DataFactory::Initialize([&](int) { hasTables = true; });
    // The callback writes to a local variable, so the constructor waits here for it.
    turnsUntil([&] { return hasTables; });
    platform::setTrace(nullptr);
    kv_ResourceKinds kinds{};
    kinds[kv_ResourceType::SOUND] = kv_KindOf<kv_Resource_CoreSound, kv_Resource_Sound>();
    kv_ResourceFactory::init(kinds, kv_ResourceFiles::CONTENT);
    // The middle of the view is the map's origin.
    manager = kv_Make<kv_SoundManager>([](const kv_Vector3D& point) { return kv_Point{point.x, point.z - point.y}; });
  }
  ~SoundStage() {
    ducker->dispose();
    juggler->dispose();
    manager->dispose();
    kv_ResetSound();
    kv_ResourceFactory::disposeAll();
    kv_DataFactory::reset();
    kv_LocalStorage::reset();
  }

  static void load() { turnsUntil(kv_ResourceFactory::IsEmpty); }  // in no time
  void preload() const {
    manager->Cache("long.mp3"), manager->Cache("short.mp3");
    load();
  }

  void update(double elapsed) const {
    // The batch lives to the end of the function and so spans the three updates.
    const platform::SoundBatch batch;
    manager->Update(elapsed);
    ducker->Update(elapsed);
    juggler->Update(elapsed);
  }
  void run(int ms) {
    // Time passes in whole frames, with the clock moved before the managers look at it: 25 ms
    // becomes three frames, or 30 ms.
    for (; ms > 0; ms -= FRAME_MS) {
      clock.advance(FRAME_MS);
      update(FRAME_MS / 1000.0);
      qd_EventHelper::ForceFlush();
    }
  }

  // Rounding keeps a product such as 28.9999 from being cut to 28.
  int percent(int activeId) const { return int(std::lround(manager->GetVolume(activeId) * 100)); }  // -100: no channel
  // The sounds of a category with their volumes in percent: "1:80 2:0".
  std::string heard(int category) const {
    std::string text;
    // The mask drops the table's part of the id, so CALL at full volume reads "2:100".
    manager->ForEachChannel(category, [&](int id, const kv_SOUND_CHANNEL_INFO& channel) {
      text += fmt::format("{}{}:{}", text.empty() ? "" : " ", channel.cid & 0xFFFF, percent(id));
    });
    return text;
  }

  FreshFolder folder;
  platform::TestClock clock;
  // Made at the end of the constructor, once the resource factory knows the sound kind; the other
  // two exist before the constructor's body runs.
  kv_Ref<kv_SoundManager> manager;
  kv_Ref<kv_Juggler> juggler = kv_Make<kv_Juggler>();
  kv_Ref<kv_SoundDuckingManager> ducker = kv_Make<kv_SoundDuckingManager>();

 private:
  void writeContent() const {
    const auto write = [&](const std::string& name, const std::string& bytes) {
      platform::writeFile(folder.path() + "/" + name, bytes);
    };
    const auto table = [&](const std::string& name, std::initializer_list<const char*> rows) {
      std::string text = "Key\r\n";
      for (const char* row : rows) text += std::string(row) + "\r\n";
      write("data_csv/" + name + ".csv", text);
    };
    const auto silence = [](int frames) {  // of 26 ms each
      std::string file;
      while (frames-- > 0) file += std::string("\xFF\xFB\x90\xC0") + std::string(413, '\0');
      return file;
    };
    // At 26 ms a frame, 115 frames last 2990 ms and 19 last 494 ms. The damaged file holds plain
    // text, and missing.mp3, which a row below names, is not written.
    write("long.mp3", silence(115)), write("short.mp3", silence(19)), write("damaged.mp3", "no sound at all");
    table("SoundListInfo_BGM",
          {"1,0.8,0,BGM,0,0,0,0,long.mp3,0", "2,0.6,0,BGM,0,0,0,0,long.mp3,0", "3,0.5,0,BGM,0,0,0,0,long.mp3,0"});
    table("SoundListInfo_Voice", {"1,1,0,Voice,1,0,0,0,short.mp3,200", "2,1,0,Voice,0,0,0,0,short.mp3,200"});
    table("SoundListInfo_SE",
          {"1,1,0,UI,0,0,0,0,short.mp3,200", "2,0.5,0,Event,0,0,0,0,short.mp3,1000",
           "3,1,0,Battle,0,1,100,500,long.mp3,0", "4,0.4,0,Ambient,0,0,0,0,long.mp3,0",
           "5,0.2,0,Ambient,0,0,0,0,long.mp3,0", "6,0.8,0.4,UI,0,0,0,0,short.mp3,0",
           "7,1,0,Unheard,0,0,0,0,short.mp3,0", "8,1,0,UI,0,0,0,0,damaged.mp3,0", "9,1,0,UI,0,0,0,0,missing.mp3,0",
           "10,1,0,UI,0,0,0,0,None,0", "11,1,0,Battle,0,0.01,0,1024,long.mp3,0"});
    table("SoundListInfo_Common", {"64,1,0,Event,0,0,0,0,short.mp3,0"});
    // Written directly because table would put a lone "Key" heading above the rows.
    write(
        "data_csv/SoundDuckingInfo.csv",
        "Key,Label,AttenuationTime,Volume,Duration,ReturnTime\r\n1,voice,0.5,0.25,1,0.5\r\n2,sudden,0,0.5,0.25,0\r\n");
  }
};

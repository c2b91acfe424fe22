/*
 * Drives the resource factory with random steps and checks that everything asked for comes to an
 * end. A Script owns the dice, the files with their needs and faults, and the answers still open;
 * Core, Inst and the reserved calls reach back into it through surprise(), so steps also happen
 * inside the factory's own calls. Afterwards finish() lets all remaining files arrive. Then the
 * reserved calls must have run, the instances must have ended and no object may be left alive.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "base/events/event_helper.h"
#include "files/content.h"
#include "platform/clock.h"
#include "platform/trace.h"
#include "resource/resource_factory.h"

// Steps that nobody planned: files that need each other in any way and may be broken, and callers who ask, let go,
// reserve, pause and change the scene at any time, also inside a decoder, a CreateInst() and a reserved call.

namespace {

using Answer = kv_Call<int, const kv_Content&>;
using Instance = kv_Ref<kv_Resource_Inst>;

// Nothing must stay last: the dice throw 0 to 23 and what lies above it is cut to it, so 17 of 24
// files have no fault.
enum Fault { Throws, Silent, Damaged, Late, LateAndDamaged, ThrowsAtTheEnd, Unreadable, Nothing };

struct File {
  std::vector<unsigned> needs;
  Fault fault;
};

struct Script {
  explicit Script(unsigned seed);
  unsigned roll(std::size_t sides) { return unsigned(dice() % sides); }
  bool chance(std::size_t oneIn) { return roll(oneIn) == 0; }

  void step();
  // The supply of 100 limits how deep and how often steps can nest, and finish() sets it to 0 to
  // stop them.
  void surprise() {  // a step from inside
    if (surprises > 0 && chance(3)) --surprises, step();
  }
  Instance ask(unsigned file);
  void letGo();
  void reserve();
  void arrive();
  void finish();

  std::mt19937 dice;
  std::vector<File> files;
  std::vector<std::pair<unsigned, Answer>> opened;
  std::vector<Instance> held, asked;  // by callers, and all that the next calls wait for
  int decoding = 0, surprises = 100;
  int reserved = 0, ran = 0;  // in the order of their reservation
  int inDecoders = 0, ranInDecoders = 0;
};
Script* script = nullptr;

// T keeps the counts of Core and Inst apart.
template <class T>
struct Counted {
  Counted() { ++alive; }
  ~Counted() { --alive; }
  static inline int alive = 0;
};

unsigned fileOf(const std::string& key) { return unsigned(std::stoi(key)); }

struct Core final : kv_Resource_Core, Counted<Core> {
  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override {
    needed.clear();
    kv_Resource_Core::dispose();
  }
  bool Deserialize(const kv_Content&) override {
    ++script->decoding;
    // The deleter runs however the function is left, also by an exception, so decoding goes down
    // again.
    const std::shared_ptr<void> end(nullptr, [](void*) { --script->decoding; });
    const File file = script->files[fileOf(GetURL())];
    for (const unsigned need : file.needs) needed.push_back(script->ask(need));
    script->surprise();
    if (file.fault == Throws) throw std::runtime_error("broken decoder");
    if (file.fault == Silent) return false;
    const int code = file.fault == Damaged || file.fault == LateAndDamaged ? -1 : 0;
    if (file.fault == Late || file.fault == LateAndDamaged)
      qd_EventHelper::DispatchEvent(0, {this, [this, code] { OnDecorded(code); }});
    else OnDecorded(code);
    // The result has been reported by now, so this exception must not end the file a second time.
    if (file.fault == ThrowsAtTheEnd) throw std::runtime_error("broken decoder");
    return true;
  }
  std::vector<Instance> needed;
};

struct Inst final : kv_Resource_Inst, Counted<Inst> {
  using kv_Resource_Inst::kv_Resource_Inst;
  bool CreateInst(int) override {
    // An instance may be told once, whatever the steps, the dispose() or the exception below bring
    // about.
    EXPECT_EQ(++told, 1);
    script->surprise();
    if (script->chance(9)) dispose();
    if (script->chance(9)) throw std::runtime_error("broken instance");
    return true;
  }
  int told = 0;
};

// An instance without a core was disposed and won't be told any more, so nobody needs to wait for
// it.
bool hasEnded(const Instance& instance) { return !instance->core() || static_cast<Inst&>(*instance).told == 1; }

Script::Script(unsigned seed) : dice(seed) {
  script = this;
  files.resize(2 + roll(10));
  for (File& file : files) {
    file.fault = Fault(std::min(roll(24), unsigned(Nothing)));
    // A number equal to files.size() names a file that doesn't exist. A file may also need itself
    // or one that needs it, which makes circles.
    for (unsigned needs = roll(4); needs > 0; --needs) file.needs.push_back(roll(files.size() + 1));
  }
  kv_ResourceKinds kinds{};
  kinds[kv_ResourceType::BITMAP] = kv_KindOf<Core, Inst>();
  kv_ResourceFactory::init(kinds, {[](std::string_view key) { return fileOf(std::string(key)) < script->files.size(); },
                                   [](const std::string& key, Answer answer) {
                                     script->opened.emplace_back(fileOf(key), std::move(answer));
                                   }});
}

Instance Script::ask(unsigned file) {
  auto instance =
      kv_ResourceFactory::Create(std::to_string(file), kv_ResourceType::BITMAP, {.dontDestoryForce = chance(6)});
  // Requests from inside a decoder belong to the file being decoded, so they are not counted among
  // those the reserved calls wait for.
  if (instance && !decoding) asked.push_back(instance);
  return instance;
}

void Script::letGo() {
  if (held.empty()) return;
  std::swap(held[roll(held.size())], held.back());
  const Instance instance = std::move(held.back());
  held.pop_back();
  // Half of the instances are disposed, the others are just no longer held by this caller.
  if (chance(2)) instance->dispose();
}

void Script::reserve() {
  const bool inDecoder = decoding > 0;
  const int number = inDecoder ? inDecoders++ : reserved++;
  // asked is copied because it goes on growing. A call reserved outside decoders must find the
  // earlier requests ended and run in its turn: number 2 expects two such calls before it. Calls
  // from inside decoders are only counted.
  kv_ResourceFactory::ReserveEvent([this, inDecoder, number, before = inDecoder ? std::vector<Instance>() : asked] {
    if (inDecoder) ++ranInDecoders;
    else EXPECT_EQ(number, ran++);
    EXPECT_TRUE(std::ranges::all_of(before, hasEnded));
    surprise();
    if (chance(9)) throw std::runtime_error("broken call");
  });
}

void Script::arrive() {
  if (opened.empty() || decoding) return;
  std::swap(opened[roll(opened.size())], opened.back());
  const auto [file, answer] = std::move(opened.back());
  // Taken out before the answer runs, since a surprise inside it may open files or let others
  // arrive.
  opened.pop_back();
  answer(files[file].fault == Unreadable ? -1 : 0, {});
}

void Script::step() {
  // Of 14 values, 4 ask, 3 reserve, 2 let go, 2 let a file arrive and 1 pauses or resumes. 12
  // changes the scene one time in three and otherwise flushes the events like 13, unless a decoder
  // is running.
  const unsigned what = roll(14);
  if (what < 4) held.push_back(ask(roll(files.size())));
  else if (what < 7) reserve();
  else if (what < 9) letGo();
  else if (what < 11) arrive();
  else if (what == 11) kv_ResourceFactory::setPause(chance(2));
  else if (what == 12 && chance(3)) kv_ResourceFactory::DestoryForce();
  else if (!decoding) qd_EventHelper::ForceFlush();
  std::erase(held, nullptr);  // a circle is refused
}

void Script::finish() {
  surprises = 0;
  kv_ResourceFactory::setPause(false);
  // The limit of 100 turns makes a factory that hangs fail the test and not block it.
  for (int turn = 0; turn < 100 && !kv_ResourceFactory::IsEmpty(); ++turn) {
    while (!opened.empty()) arrive();
    qd_EventHelper::ForceFlush();
  }
}

TEST(ResourceFactory, ComesToAnEndWhateverHappens) {
  platform::setTrace([](std::string_view) {});
  // The seed fixes the whole run, so the number shown with a failure is enough to repeat it.
  for (unsigned seed = 0; seed < 300 && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    platform::TestClock clock;
    Script played(seed);
    for (int step = 0; step < 50; ++step) {
      played.step();
      // In about a third of the steps nothing is run, so that events pile up.
      if (!played.chance(3)) clock.advance(0);
    }
    played.finish();
    EXPECT_TRUE(kv_ResourceFactory::IsEmpty());
    EXPECT_EQ(played.ran, played.reserved);
    EXPECT_EQ(played.ranInDecoders, played.inDecoders);
    EXPECT_TRUE(std::ranges::all_of(played.asked, hasEnded));

    // With these references and those in held gone, no core may remain, not even one asked for
    // with dontDestoryForce.
    for (const Instance& instance : std::exchange(played.asked, {})) instance->dispose();
    played.held.clear();
    clock.advance(0);
    EXPECT_EQ(kv_ResourceFactory::count().cores, 0);
    EXPECT_EQ(Core::alive + Inst::alive, 0);
    kv_ResourceFactory::disposeAll();
  }
  platform::setTrace(nullptr);
}

TEST(ResourceFactory, IsEmptyForTheLastCall) {
  platform::TestClock clock;
  kv_ResourceFactory::disposeAll();
  std::string seen;
  // During the first call the second still waits, so the factory isn't empty. The last call no
  // longer counts while it runs.
  for (int call = 0; call < 2; ++call)
    kv_ResourceFactory::ReserveEvent([&] { seen += kv_ResourceFactory::IsEmpty() ? "empty " : "not yet, "; });
  clock.advance(0);
  EXPECT_EQ(seen, "not yet, empty ");
}

}  // namespace

/*
 * Creates resources, shares one core among those who ask for the same key, and runs reserved calls
 * after the loads queued before them. Create() joins a known core or makes one and opens its file.
 * The answer passes through arrived(), decode(), report() and decoded() to tryEnd(), which
 * completes the core, tells the instance and then tries to end the parent. The state sits in one
 * replaceable Factory, whose current load and making count show to whom a nested request belongs.
 */
#include "resource/resource_factory.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <utility>
#include <vector>

#include "base/debugger.h"
#include "base/events/event_helper.h"
#include "base/misses.h"
#include "files/content.h"
#include "files/domain.h"
#include "files/file_helper.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "resource/atlas_factory.h"
#include "resource/resource_loading.h"

// A request for a core that is not ready. The first one loads the file; later ones wait for that load to end. A load
// ends once it is decoded or has failed, and everything that its decoder asked for has ended. It stays in its parent's
// queue until a pass removes it, and so holds back the calls that were reserved after it.
struct kv_ResourceLoad : kv_IBase {
  struct Entry {  // either of them
    kv_Ref<kv_ResourceLoad> load;
    kv_Call<> call;
  };

  kv_ResourceLoad* parent = nullptr;  // outlives its unfinished children
  kv_Ref<kv_Resource_Core> core;
  kv_Ref<kv_Resource_Inst> instance;
  std::vector<Entry> queue;
  // The first entry not yet removed; walk() cuts off those before it from time to time.
  std::size_t front = 0;
  // Loads of later askers for the same core, ended after this one.
  std::vector<kv_Ref<kv_ResourceLoad>> waiting;

  int unfinished = 0;  // loads in the queue that have not ended
  // 0 or the error of the load. It can turn negative without a report, when the decoder's request
  // would close a circle.
  int result = 0;
  unsigned seen = 0;  // by the last search for a circle
  // A load is decoded when nothing more is expected of its own file, also after a failure. It is
  // released if no instance was left when the file arrived.
  bool reported = false, decoded = false, released = false, ended = false;
};

namespace {

using Load = kv_ResourceLoad;

// Disposed at the next start, so that late calls of the old one do nothing.
struct Factory : kv_IBase {
  kv_ResourceKinds kinds{};
  kv_ResourceFiles files;
  std::map<std::string, kv_Ref<kv_Resource_Core>, std::less<>> cores;
  // The index in a handle is a position here, so entries are set to null and reused but never
  // moved.
  std::array<std::vector<kv_Resource_Core*>, kv_ResourceType::END> places;
  std::array<std::vector<std::uint32_t>, kv_ResourceType::END> freePlaces;  // the last one freed is taken first

  kv_Ref<Load> root = kv_Make<Load>();
  Load* current = root.get();  // the load being decoded: whose queue takes what is asked for
  int making = 0;              // inside a decoder or a CreateInst: what is made belongs to a resource
  unsigned searches = 0;

  // Already out of cores and places, and kept alive here until collect() disposes them.
  std::vector<kv_Ref<kv_Resource_Core>> unused;
  bool collectionDue = false, passDue = false, passing = false, pause = false;
};
// Never deleted, so code that runs while static objects are destroyed still finds a factory.
kv_Ref<Factory>& factory = *new kv_Ref<Factory>(kv_Make<Factory>());

// The destructor puts the former value back on every way out, also after an exception, so nested
// scopes unwind correctly.
template <class T>
struct During {  // a value for the time of a scope
  During(T& place, T value) : place(place), before(std::exchange(place, value)) {}
  ~During() { place = before; }
  T& place;
  T before;
};

template <class F>
void later(F function) {
  qd_EventHelper::DispatchEvent(0, {factory.get(), std::move(function)});
}

// Reserved calls. A pass takes entries off the front of the queue, at most as many as were there when it began, and
// stops at the first load that has not ended.

void walk(Load& load) {
  // Removed entries are erased only when they make up at least half of the queue, which keeps the
  // moving of entries cheap: with front at 3 of 6, three go and front becomes 0.
  if (load.front * 2 >= load.queue.size()) {
    load.queue.erase(load.queue.begin(), load.queue.begin() + std::ptrdiff_t(load.front));
    load.front = 0;
  }
  // The count is fixed beforehand, so calls that keep reserving further calls cannot hold one pass
  // for ever.
  for (auto count = load.queue.size() - load.front; count > 0 && load.front < load.queue.size(); --count) {
    if (factory->pause) return;
    if (const auto child = load.queue[load.front].load) {
      // The child is walked even if it has not ended, so calls reserved by its decoder need not
      // wait for the whole load.
      walk(*child);
      if (!child->ended || factory->pause) return;  // calls of its own may be left
      load.queue[load.front++] = {};
    } else {
      // The call is taken out and stepped past before it runs, since it may add to this queue and
      // so move the entries.
      const auto call = std::exchange(load.queue[load.front++].call, nullptr);
      qd_EventHelper::Run(call);
    }
  }
}

void pass();
void schedulePass() {
  // While paused, passDue is not touched; setPause() asks for the pass when the pause ends.
  if (factory->pause || std::exchange(factory->passDue, true)) return;
  if (!factory->passing) later(pass);  // else the one that runs does it at its end
}

void pass() {
  factory->passDue = false;
  // collect() puts back cores that are still loading. The end of such a load schedules a pass,
  // which asks here for another collection.
  if (!factory->unused.empty()) kv_ResourceFactory::GC();
  {
    const During passing(factory->passing, true);
    walk(*kv_Ref<Load>(factory->root));
  }
  if (kv_ResourceFactory::IsEmpty()) kv_AtlasFactory::Flush();
  // A request during the pass has only set the flag. It must be cleared first, or schedulePass()
  // would take the pass for already scheduled.
  if (std::exchange(factory->passDue, false)) schedulePass();
}

// The end of a load.

void tell(kv_Resource_Inst& instance, int code) {
  const kv_Ref<kv_Resource_Core> core = instance.core();  // it may be given back while it is told
  if (!core) return;
  // Marks what CreateInst() asks for as owned by a resource, so that DestoryForce() does not
  // dispose it directly.
  const During making(factory->making, factory->making + 1);
  try {
    instance.CreateInst(code);
  } catch (...) {
    kv_Debugger::FatalCaught(kv_BugReportCategory::Resource, "failed to set up " + core->GetURL());
  }
}

void fail(kv_Resource_Core& core, int error) {
  core.SetError(error);
  core.SetTag(kv_VitalType::ERROR);
}

// An exception here leaves a failed core, and tryEnd() then goes on to tell the instance that
// error.
void complete(kv_Resource_Core& core) {
  try {
    kv_ResourceLoading::complete(core, core.GetLastError());
  } catch (...) {
    kv_Debugger::FatalCaught(kv_BugReportCategory::Resource, "failed to complete " + core.GetURL());
    fail(core, kv_ResourceError::Decode);
  }
}

// Called whenever something that a load waits for has changed; it does nothing until the load is
// decoded and its children have ended. An end climbs through the parents and stops at the root,
// which is never marked as decoded.
void tryEnd(const kv_Ref<Load>& load) {
  if (load->ended || !load->decoded || load->unfinished > 0) return;
  load->ended = true;
  kv_Resource_Core& core = *load->core;
  // Only the load that opened the file completes the core. A later asker's load for the same core
  // just tells its own instance.
  if (kv_ResourceLoading::load(core) == load.get()) {
    kv_ResourceLoading::load(core) = nullptr;
    if (!load->released) complete(core);
  }
  // The core has its final state before the instance is told, and the load lets go of the instance
  // here.
  if (const auto instance = std::exchange(load->instance, nullptr)) tell(*instance, core.GetLastError());
  if (!load->waiting.empty())
    later([load] {
      for (const auto& asker : std::exchange(load->waiting, {})) {
        asker->decoded = true;
        tryEnd(asker);
      }
    });
  // Counted down only after the instance was told, so a parent completes with its children already
  // set up.
  --load->parent->unfinished;
  tryEnd(load->parent);
  schedulePass();
}

// Decoding.

void decoded(const kv_Ref<Load>& load) {
  if (load->result < 0) fail(*load->core, kv_ResourceError::Decode);
  else load->core->SetTag(kv_VitalType::WAIT_FOR_READY);
  load->decoded = true;
  tryEnd(load);
}

void report(Load& load, int code) {
  // Only the first report counts. The next step is put off so that the decoder has returned, and
  // its requests are counted, before the load can end.
  if (std::exchange(load.reported, true)) return;
  load.result = std::min(load.result, code);
  later([load = kv_Ref<Load>(&load)] { decoded(load); });
}

void decode(Load& load, const kv_Content& content) {
  load.core->SetTag(kv_VitalType::CREATING);
  // Requests made before the decoder returns become children of this load.
  const During current(factory->current, &load);
  const During making(factory->making, factory->making + 1);
  try {
    if (!kv_ResourceLoading::decode(*load.core, content)) report(load, kv_ResourceError::Decode);
  } catch (...) {
    kv_Debugger::FatalCaught(kv_BugReportCategory::Resource, "failed to decode " + load.core->GetURL());
    // Set directly, because report() ignores the code if the decoder had already reported before
    // it threw.
    load.result = kv_ResourceError::Decode;
    report(load, kv_ResourceError::Decode);
  }
}

void arrived(const kv_Ref<Load>& load, int code, const kv_Content& content) {
  // With no instance left the file is not decoded and no error is set, but the load still ends, so
  // that its parent and the queue can go on.
  load->released = load->core->LinkedCount() == 0;
  if (!load->released && code >= 0) return decode(*load, content);
  if (!load->released) fail(*load->core, kv_ResourceError::Unreadable);
  load->decoded = true;
  tryEnd(load);
}

// Asking.

// Whether the end of that load waits for the load being decoded: through parents, and through those who wait for them.
bool waitsForCurrent(const Load& target) {
  static std::vector<Load*> open;
  // Each search has a new number, so the marks of earlier ones need no clearing. If B, asked for
  // by A, asks for A in turn, the search goes from B to its parent A and finds the target.
  const unsigned search = ++factory->searches;
  for (open.assign(1, factory->current); !open.empty();) {
    Load* load = open.back();
    open.pop_back();
    if (load == &target) return true;
    if (load == factory->root.get() || std::exchange(load->seen, search) == search) continue;
    open.push_back(load->parent);
    // An asker's own parent cannot end before this load does, so those paths count as well.
    for (const auto& asker : load->waiting) open.push_back(asker->parent);
  }
  return false;
}

// Puts the new load into the queue of the current one and counts it there; tryEnd() takes that
// count back once.
kv_Ref<Load> file(const kv_Ref<kv_Resource_Core>& core, const kv_Ref<kv_Resource_Inst>& instance) {
  auto load = kv_Make<Load>();
  load->parent = factory->current;
  load->core = core;
  load->instance = instance;
  ++load->parent->unfinished;
  load->parent->queue.push_back({load, nullptr});
  return load;
}

void enter(kv_Resource_Core& core, std::uint32_t type) {
  auto& places = factory->places[type];
  auto& free = factory->freePlaces[type];
  // A new place is first added as a free one, so that both cases continue alike.
  if (free.empty()) {
    free.push_back(std::uint32_t(places.size()));
    places.push_back(nullptr);
  }
  places[free.back()] = &core;
  kv_ResourceLoading::setHandle(core, kv_ResHandle::MakeHandle(type, free.back()));
  free.pop_back();
  factory->cores.emplace(core.GetURL(), &core);
}

void open(const kv_Ref<Load>& load) {
  kv_ResourceLoading::load(*load->core) = load.get();
  const auto answer = [load](int code, const kv_Content& content) { arrived(load, code, content); };
  try {
    factory->files.open(load->core->GetURL(), {factory.get(), answer});
  } catch (...) {
    kv_Debugger::FatalCaught(kv_BugReportCategory::Resource, "failed to open " + load->core->GetURL());
    // Put off, so that the caller has its instance before it is told of the failure.
    later([answer] { answer(kv_ResourceError::Unreadable, {}); });
  }
}

void endLater(const kv_Ref<Load>& load) {
  later([load] {
    load->decoded = true;
    tryEnd(load);
  });
}

kv_Ref<kv_Resource_Inst> make(kv_Resource_Core& core, std::uint32_t type, const kv_ResourceFactory::Options& options) {
  auto instance = factory->kinds[type].inst({&core, options.dontDestoryForce, options.parameter});
  kv_ResourceLoading::owned(*instance) = factory->making > 0;
  return instance;
}

// Most ask by the key itself, which spares them the strings that make one of a path.
kv_Resource_Core* known(std::string_view url) {
  auto found = factory->cores.find(url);
  if (found == factory->cores.end()) found = factory->cores.find(kv_DOMAIN::REDO(url));
  return found == factory->cores.end() ? nullptr : found->second.get();
}

kv_Ref<kv_Resource_Inst> createNew(const std::string& key, std::uint32_t type,
                                   const kv_ResourceFactory::Options& options) {
  // Whether a remote file can be had shows only when it is opened.
  if (!qd_PathHelper::IsRemotePath(key) && !factory->files.exists(key)) {
    kv_Misses::report(kv_MissKind::FILE, key);
    return nullptr;
  }
  const auto core = factory->kinds[type].core({key, options.coreParameter});
  const auto instance = make(*core, type, options);
  // Entered only once the instance exists, so an exception while making either object leaves
  // nothing in the tables.
  enter(*core, type);
  open(file(core, instance));
  return instance;
}

kv_Ref<kv_Resource_Inst> createShared(kv_Resource_Core& core, std::uint32_t type,
                                      const kv_ResourceFactory::Options& options) {
  // A key already loaded as another kind gives null; types whose entries in kinds are equal can
  // share the core.
  if (factory->kinds[kv_ResHandle{kv_ResourceLoading::handle(core)}.TYPE()] != factory->kinds[type]) return nullptr;
  Load* loading = kv_ResourceLoading::load(core);
  // Waiting for a load that itself waits for the current one would never end, so the request is
  // refused and the current load fails.
  if (loading && waitsForCurrent(*loading)) {
    factory->current->result = kv_ResourceError::Decode;
    return nullptr;
  }
  const auto instance = make(core, type, options);
  // With a ready core the instance is told before Create() returns; in the other cases it is told
  // later.
  if (core.IsTag(kv_VitalType::READY)) tell(*instance, 0);
  else if (loading) loading->waiting.push_back(file(&core, instance));
  else endLater(file(&core, instance));  // it has failed before
  return instance;
}

void collect() {
  factory->collectionDue = false;
  // Disposing a core may leave further cores unused. They go into the emptied list and, as the
  // flag is already down, can ask for another collection.
  auto unused = std::exchange(factory->unused, {});
  while (!unused.empty()) {
    const auto core = std::move(unused.back());
    unused.pop_back();
    if (kv_ResourceLoading::load(*core)) factory->unused.push_back(core);
    else core->dispose();
  }
}

}  // namespace

void kv_ResourceLoading::reported(kv_Resource_Core& core, int code) {
  // A report that comes after the load has ended finds no load and is dropped.
  if (core.m_load) report(*core.m_load, code);
}

void kv_ResourceLoading::unused(kv_Resource_Core& core) {
  const kv_ResHandle handle{core.m_handle};
  // Goes on only if the handle still leads to this very core, which leaves out one already removed
  // or one from an earlier factory.
  if (!handle.IsValid() || kv_ResourceFactory::Get(handle) != &core) return;
  factory->places[handle.TYPE()][handle.INDEX()] = nullptr;
  factory->freePlaces[handle.TYPE()].push_back(handle.INDEX());
  // This reference keeps the core alive once its entry in cores is erased below.
  factory->unused.push_back(&core);
  const auto known = factory->cores.find(core.GetURL());
  if (known != factory->cores.end() && known->second.get() == &core) factory->cores.erase(known);
  else std::erase_if(factory->cores, [&](auto& entry) { return entry.second.get() == &core; });  // it was renamed
  kv_ResourceFactory::GC();
}

const kv_ResourceFiles kv_ResourceFiles::CONTENT{
    [](std::string_view key) { return kv_PackFactory::INST().IsExistFile(key); },
    [](const std::string& key, kv_Call<int, const kv_Content&> answer) {
      kv_PackFactory::INST().OpenFileAsync(key, std::move(answer));
    }};

namespace kv_ResourceFactory {

void init(const kv_ResourceKinds& kinds, const kv_ResourceFiles& files) {
  disposeAll();
  factory->kinds = kinds;
  factory->files = files;
}

void disposeAll() {
  // The new factory is in place first, so instances given back during the disposal do not change
  // the old tables while they are walked.
  const auto old = std::exchange(factory, kv_Make<Factory>());
  old->dispose();
  for (const auto& [key, core] : old->cores) old->unused.push_back(core);
  for (const auto& core : old->unused) {
    // Loads go with the old factory, so the cores must not keep pointing to them.
    kv_ResourceLoading::load(*core) = nullptr;
    core->dispose();
  }
}

kv_Ref<kv_Resource_Inst> Create(std::string_view url, std::uint32_t type, const Options& options) {
  if (url.empty() || url == "None" || url == "none") return nullptr;
  if (!kv_ResourceType::IsValid(type) || !factory->kinds[type].core) return nullptr;
  try {
    const kv_Ref<kv_Resource_Core> core = known(url);
    return core ? createShared(*core, type, options) : createNew(kv_DOMAIN::REDO(url), type, options);
  } catch (...) {
    kv_Debugger::FatalCaught(kv_BugReportCategory::Resource, "failed to create resource " + std::string(url));
    return nullptr;
  }
}

// For a core that is ready: the instance is told success at once, without a look at the tag. The
// raised count marks it as owned.
kv_Ref<kv_Resource_Inst> Share(kv_Resource_Core& core) {
  const During making(factory->making, factory->making + 1);
  const auto instance = make(core, kv_ResHandle{kv_ResourceLoading::handle(core)}.TYPE(), {});
  tell(*instance, 0);
  return instance;
}

// Inside a decoder the call joins the queue of that load and follows what was asked for before it;
// elsewhere it joins the root's.
void ReserveEvent(kv_Call<> call) {
  factory->current->queue.push_back({nullptr, std::move(call)});
  schedulePass();
}

bool IsEmpty() { return factory->root->front == factory->root->queue.size(); }

bool IsReady(std::string_view url, std::uint32_t type) {
  if (url.empty() || url == "None" || !kv_ResourceType::IsValid(type)) return false;
  const kv_Resource_Core* core = known(url);
  return core && core->IsTag(kv_VitalType::READY);
}

kv_Resource_Core* Get(kv_ResHandle handle) {
  if (!kv_ResourceType::IsValid(handle.TYPE())) return nullptr;
  const auto& places = factory->places[handle.TYPE()];
  return handle.INDEX() < places.size() ? places[handle.INDEX()] : nullptr;
}

void GC() {
  if (!std::exchange(factory->collectionDue, true)) later(collect);
}

void DestoryForce() {
  // Gathered first, and by reference, since disposing an instance can take its core out of the map
  // that is being walked.
  std::vector<kv_Ref<kv_Resource_Inst>> leaving;
  for (const auto& [key, core] : factory->cores)
    core->LinkedForEach([&](kv_Resource_Inst& instance) {
      if (!instance.dontDestoryForce() && !kv_ResourceLoading::owned(instance)) leaving.push_back(&instance);
      return true;
    });
  // Disposing one instance may have taken the core from another in the list, which is then
  // skipped.
  for (; !leaving.empty(); leaving.pop_back())
    if (leaving.back()->core()) leaving.back()->dispose();
  // Runs directly and not through GC(), so unused cores need not wait for a later event; those
  // still loading are kept.
  collect();
}

void setPause(bool pause) {
  // Only the change from paused to running asks for a pass.
  if (std::exchange(factory->pause, pause) && !pause) schedulePass();
}
bool isPause() { return factory->pause; }

Count count() {
  Count result{.cores = int(factory->cores.size())};
  for (const auto& [key, core] : factory->cores) {
    result.instances += core->LinkedCount();
    // Counts cores whose file load has not ended; askers who wait for such a core add nothing.
    result.loads += kv_ResourceLoading::load(*core) != nullptr;
  }
  return result;
}

void DBG_LogToFile(const std::string& folder) {
  const std::string path = folder + "/resourceFactory.txt";
  std::string text = "Total Count " + std::to_string(factory->cores.size()) + "\n\n";
  for (const auto& [key, core] : factory->cores | std::views::reverse) {
    const std::string line = key + '\t' + std::to_string(core->LinkedCount()) + '\n';
    // A line that would take the text beyond 65535 bytes starts a new record.
    if (text.size() + line.size() > UINT16_MAX)
      qd_FileHelper::Save_Text(std::exchange(text, {}), path);  // a full record
    text += line;
  }
  qd_FileHelper::Save_Text(text, path);
}

}  // namespace kv_ResourceFactory

#pragma once

#include <array>
#include <string_view>

#include "objects/call.h"
#include "resource/resource.h"

// Turns paths into resources. Asking gives an instance at once; its core, shared by all who ask for the same file, is
// loaded and decoded once, and what it asks for meanwhile loads with it. The instance hears the end in CreateInst(),
// and what was reserved runs once everything asked for before it has ended, failures too.
//   m_icon = kv_ResourceFactory::Create<kv_Resource_Texture>("media/icons/1.png", kv_ResourceType::ICON);
//   kv_ResourceFactory::ReserveEvent({this, [this] { Show(); }});

template <class T>
concept kv_ResourceInst = std::is_base_of_v<kv_Resource_Inst, T>;

// How cores and instances of one type are made. Types with the same functions share their cores.
struct kv_ResourceKind {
  kv_Ref<kv_Resource_Core> (*core)(kv_Resource_Core::Args) = nullptr;
  kv_Ref<kv_Resource_Inst> (*inst)(kv_Resource_Inst::Args) = nullptr;
  bool operator==(const kv_ResourceKind&) const = default;
};
using kv_ResourceKinds = std::array<kv_ResourceKind, kv_ResourceType::END>;

template <class Core, class Inst>
constexpr kv_ResourceKind kv_KindOf() {
  return {[](kv_Resource_Core::Args args) -> kv_Ref<kv_Resource_Core> { return kv_Make<Core>(std::move(args)); },
          [](kv_Resource_Inst::Args args) -> kv_Ref<kv_Resource_Inst> { return kv_Make<Inst>(std::move(args)); }};
}

// Where the files come from. The answer comes exactly once, later, on the main thread: 0 and the content, or a negative
// code and none.
struct kv_ResourceFiles {
  bool (*exists)(std::string_view key) = nullptr;
  void (*open)(const std::string& key, kv_Call<int, const kv_Content&> answer) = nullptr;
  static const kv_ResourceFiles CONTENT;  // the client's content files
};

namespace kv_ResourceFactory {

struct Options {
  bool dontDestoryForce = false;
  kv_Ref<kv_IBase> parameter;
  kv_Ref<kv_IBase> coreParameter;
};

void init(const kv_ResourceKinds& kinds, const kv_ResourceFiles& files);  // also starts anew, for tests
void disposeAll();  // never from within a resource or a reserved call

// Nothing for an empty name, "None", a missing file, or a key that another kind has taken.
kv_Ref<kv_Resource_Inst> Create(std::string_view url, std::uint32_t type, const Options& options = {});
template <kv_ResourceInst Inst>
kv_Ref<Inst> Create(std::string_view url, std::uint32_t type, const Options& options = {}) {
  return dynamic_cast<Inst*>(Create(url, type, options).get());
}

// One more instance of a core that is READY, for a resource that keeps it: without a look-up by path, and exempt from
// DestoryForce(), since it goes with that resource.
kv_Ref<kv_Resource_Inst> Share(kv_Resource_Core& core);

void ReserveEvent(kv_Call<> call);

bool IsEmpty();  // nothing is loading or reserved
bool IsReady(std::string_view url, std::uint32_t type);
kv_Resource_Core* Get(kv_ResHandle handle);

void GC();  // lets go of cores without instances, by a late call
// A change of scene: disposes every instance that is neither exempt nor owned by a resource.
void DestoryForce();

void setPause(bool pause);  // holds the reserved calls, not the loads
bool isPause();

// For developers: how many there are, and a report added to a file, a line a core: its key and its number of instances.
struct Count {
  int cores = 0, instances = 0, loads = 0;
};
Count count();
void DBG_LogToFile(const std::string& folder);

}  // namespace kv_ResourceFactory

#pragma once

#include <functional>
#include <string>
#include <vector>

#include "objects/blocks.h"
#include "objects/ref.h"
#include "resource/resource_type.h"

// Every resource is two objects. The core holds what was loaded from one file and is shared by all who asked for it.
// The instance belongs to one caller, who disposes it or lets go of it. How they are made and told: resource_factory.h.

struct kv_Content;
struct kv_ResourceLoad;
class kv_Resource_Inst;

struct kv_ResourceError {
  enum : int { Decode = -99791, Unreadable = -99798 };
};

class kv_Resource_Core : public kv_IBase {
 public:
  struct Args {
    std::string key;
    kv_Ref<kv_IBase> parameter;  // options of whoever asked for the file first
  };
  explicit kv_Resource_Core(Args args) : m_args(std::move(args)) {}
  void dispose() override;  // kinds let go of their own data, then call this

  // A kv_VitalType. It has a field of its own, since callbacks of a core whose life tag says "failed" would not run.
  int GetTag() const { return m_tag; }
  bool IsTag(int tag) const { return m_tag == tag; }
  void SetTag(int tag);
  bool IsUsable() const override { return !IsGone() && m_tag != kv_VitalType::DELETE && m_tag > kv_VitalType::ERROR; }

  virtual std::uint32_t BytesOfSize() const { return 1024; }  // what it counts for when memory is reckoned up

  const std::string& GetURL() const { return m_args.key; }
  void SetURL(std::string key) { m_args.key = std::move(key); }
  const kv_Ref<kv_IBase>& CoreParameter() const { return m_args.parameter; }
  int GetLastError() const { return m_error; }
  void SetError(int error) { m_error = error; }

  int LinkedCount() const { return int(m_instances.size()); }
  void LinkedForEach(const std::function<bool(kv_Resource_Inst&)>& visit) const;  // until it gives false
  // Whether someone keeps this core for ever. Its dependencies are asked for in the same way.
  bool LinkedDontDestoryForce() const;

 protected:
  // Decodes the file. What it asks for meanwhile becomes a dependency. Reports once through OnDecorded, now or later;
  // false without a report is a failure.
  virtual bool Deserialize(const kv_Content& content) = 0;
  void OnDecorded(int code);  // 0, or negative
  // It and its dependencies have ended.
  virtual void OnComplete(int code) { SetTag(code >= 0 ? int(kv_VitalType::READY) : int(kv_VitalType::ERROR)); }

 private:
  friend struct kv_ResourceLoading;
  friend class kv_Resource_Inst;
  Args m_args;
  int m_tag = kv_VitalType::CREATE;
  int m_error = 0;
  std::vector<kv_Resource_Inst*, kv_Blocks::Allocator<kv_Resource_Inst*>> m_instances;
  kv_ResourceLoad* m_load = nullptr;  // only while it loads
  std::uint32_t m_handle = 0xFFFFFFFF;
};

class kv_Resource_Inst : public kv_IBase {
 public:
  struct Args {
    kv_Ref<kv_Resource_Core> core;
    bool dontDestoryForce = false;
    kv_Ref<kv_IBase> parameter;
  };
  explicit kv_Resource_Inst(Args args);
  void dispose() override;

  // Called once when the core has ended, with 0 or its error. Kinds call this first, and do their set-up if it is true.
  virtual bool CreateInst(int code) { return m_args.core && code == 0; }

  // Nothing after dispose(). Kinds offer it typed.
  kv_Resource_Core* core() const { return m_args.core.get(); }
  kv_ResHandle Handle() const { return {m_args.core ? m_args.core->m_handle : 0xFFFFFFFF}; }
  bool dontDestoryForce() const { return m_args.dontDestoryForce; }  // survives a change of scene
  void setDontDestoryForce(bool flag) { m_args.dontDestoryForce = flag; }
  const kv_Ref<kv_IBase>& Parameter() const { return m_args.parameter; }

 protected:
  ~kv_Resource_Inst() override;

 private:
  friend struct kv_ResourceLoading;
  friend class kv_Resource_Core;
  void giveBack();
  Args m_args;
  std::size_t m_place = 0;  // in its core's list
  bool m_owned = false;     // made by a resource for itself: it goes with that
};

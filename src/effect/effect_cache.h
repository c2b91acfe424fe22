#pragma once

#include <map>
#include <string>
#include <string_view>

#include "objects/ref.h"

class kv_Resource_SeqEffect2;
class kv_ResourceCache;

// The effect files that were asked for, with their idle instances: playing one again neither loads nor allocates. When
// it is over its size it lets go of files that nobody plays, those of longest ago first.
class kv_EffectCache {
 public:
  static constexpr int MAX_RESOURCE_CACHED = 512;

  struct Loan {
    kv_Ref<kv_Resource_SeqEffect2> instance;  // null: there is no such file, or no room
    kv_Ref<kv_ResourceCache> lender;
  };
  Loan borrow(std::string_view path);  // in any case
  static void giveBack(const Loan& loan);

  int size() const { return int(m_files.size()); }
  void clear();  // what is out is disposed when it comes back

 private:
  void trim();

  std::map<std::string, kv_Ref<kv_ResourceCache>, std::less<>> m_files;
};

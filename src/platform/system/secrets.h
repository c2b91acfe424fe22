#pragma once

#include <map>
#include <optional>
#include <string>

#include "objects/ref.h"

// Passwords and keys by name, which never reach a file of the client or its log.
namespace platform {

class SecretStore : public kv_IBase {
 public:
  virtual std::optional<std::string> get(const std::string& name) = 0;
  // True when the next run will find it. Else get() gives it only until this one ends: keep what it was to replace.
  virtual bool put(const std::string& name, const std::string& value) = 0;
  virtual void remove(const std::string& name) = 0;
};

// For tests. It outlives the clients that a test starts, so it says that it keeps.
class MemorySecrets final : public SecretStore {
 public:
  std::optional<std::string> get(const std::string& name) override;
  bool put(const std::string& name, const std::string& value) override;
  void remove(const std::string& name) override { values.erase(name); }

  std::map<std::string, std::string> values;
  bool keeps = true;  // what put() answers
};

// Unless another is set, the desktop's key ring, in which each storage folder has secrets of its own. It is opened at
// the first call, and a call waits while the desktop asks the player to unlock it.
SecretStore& secrets();
void setSecrets(kv_Ref<SecretStore> store);  // null: the key ring again

}  // namespace platform

/*
 * Keeps secrets in the desktop's key ring through libsecret, which is loaded when the store is
 * made, or in a plain map for tests. Names go to the key ring as they are, values as base64,
 * beside the storage folder that sets one installation's secrets apart. What this run puts or
 * removes is also remembered in memory and answers first, so the client works on where the key
 * ring fails. secrets() makes the store when none is set.
 */
#include "platform/system/secrets.h"

#include <dlfcn.h>
#include <libsecret/secret.h>

#include <memory>
#include <utility>

#include "platform/files.h"
#include "platform/trace.h"

namespace platform {

namespace {

// Both attributes go with each call, and together they find a secret. They must match what ask()
// passes.
const SecretSchema SCHEMA{"client.Secret",
                          SECRET_SCHEMA_NONE,
                          {{"folder", SECRET_SCHEMA_ATTRIBUTE_STRING}, {"name", SECRET_SCHEMA_ATTRIBUTE_STRING}}};

// The key ring takes only well-formed texts.
std::string encoded(const std::string& bytes) {
  const std::unique_ptr<gchar, decltype(&g_free)> text(
      g_base64_encode(reinterpret_cast<const guchar*>(bytes.data()), bytes.size()), g_free);
  return text.get();
}

std::string decoded(const char* text) {
  gsize size = 0;
  const std::unique_ptr<guchar, decltype(&g_free)> bytes(g_base64_decode(text, &size), g_free);
  // Made from two pointers and not from a C string, so zero bytes within a secret survive.
  return {bytes.get(), bytes.get() + size};
}

class KeyRing final : public SecretStore {
 public:
  // Not linked, since loading it would lengthen every start.
  KeyRing() {
    // Never closed, as the function pointers lead into it. If it is missing they stay null, which
    // ask() checks.
    void* const library = dlopen("libsecret-1.so.0", RTLD_LAZY);
    if (!library) return;
    m_lookup = reinterpret_cast<decltype(m_lookup)>(dlsym(library, "secret_password_lookup_sync"));
    m_store = reinterpret_cast<decltype(m_store)>(dlsym(library, "secret_password_store_sync"));
    m_clear = reinterpret_cast<decltype(m_clear)>(dlsym(library, "secret_password_clear_sync"));
    m_free = reinterpret_cast<decltype(m_free)>(dlsym(library, "secret_password_free"));
  }

  std::optional<std::string> get(const std::string& name) override {
    // An entry without a value means removed in this run, and hides what the key ring may still
    // hold.
    if (const auto known = m_ofThisRun.find(name); known != m_ofThisRun.end()) return known->second;
    gchar* const text = ask<gchar*>(m_lookup, name);
    // Null for an unknown name as well as after a failure; only the failure is traced, by ask().
    if (!text) return std::nullopt;
    std::string value = decoded(text);
    m_free(text);
    return value;
  }

  bool put(const std::string& name, const std::string& value) override {
    // Remembered before the key ring is asked, so get() finds the value even if storing fails and
    // this returns false.
    m_ofThisRun[name] = value;
    const std::string label = "Game client: " + name;
    return ask<bool>(m_store, name, SECRET_COLLECTION_DEFAULT, label.c_str(), encoded(value).c_str());
  }

  void remove(const std::string& name) override {
    m_ofThisRun[name] = std::nullopt;
    ask<bool>(m_clear, name);
  }

 private:
  // Calls one of the libsecret functions, which all take the schema first, then arguments of their
  // own, then a cancellable, the error and the attributes as pairs of name and value up to a null.
  // A missing function or a failure is traced and gives an empty result: null or false.
  template <class Result, class Function, class... Arguments>
  Result ask(Function function, const std::string& name, Arguments... arguments) {
    if (!function) return complain("libsecret is not installed"), Result{};
    GError* error = nullptr;
    // The encoded folder is a temporary that lives until the call returns, long enough for these
    // synchronous functions.
    const Result result = function(&SCHEMA, arguments..., nullptr, &error, "folder",
                                   encoded(nativePath("app-storage:/")).c_str(), "name", name.c_str(), nullptr);
    if (error) complain(error->message), g_error_free(error);
    return result;
  }

  void complain(const std::string& reason) {
    // Only the first reason is traced, as without a key ring each call would repeat it.
    if (!std::exchange(m_hasComplained, true))
      trace("No secret service: logins last for this run only (" + reason + ")");
  }

  decltype(&secret_password_lookup_sync) m_lookup = nullptr;
  decltype(&secret_password_store_sync) m_store = nullptr;
  decltype(&secret_password_clear_sync) m_clear = nullptr;
  decltype(&secret_password_free) m_free = nullptr;
  std::map<std::string, std::optional<std::string>> m_ofThisRun;  // put or removed, whatever the key ring made of it
  bool m_hasComplained = false;
};

// Null until secrets() fills it, and again after setSecrets() with null.
kv_Ref<SecretStore>& current() {
  static auto& store = *new kv_Ref<SecretStore>;
  return store;
}

}  // namespace

std::optional<std::string> MemorySecrets::get(const std::string& name) {
  const auto found = values.find(name);
  return found == values.end() ? std::nullopt : std::optional(found->second);
}

bool MemorySecrets::put(const std::string& name, const std::string& value) {
  values[name] = value;
  // The value is stored even when this says false, as with a key ring that fails.
  return keeps;
}

// Don't hold the reference across setSecrets(), which lets go of the old store. A key ring made
// anew remembers nothing of the earlier one's puts and removals.
SecretStore& secrets() {
  if (!current()) current() = kv_Make<KeyRing>();
  return *current();
}

void setSecrets(kv_Ref<SecretStore> store) { current() = std::move(store); }

}  // namespace platform

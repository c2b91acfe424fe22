/*
 * Keeps small values in a map of slots and keys and mirrors the whole map in one file. The
 * constructor fills m_store through load(), and later reads go to memory alone. Set() and Free()
 * change the map and call Invalidate(), which marks a save as due and starts the timer; the timer,
 * the application's events and reset() lead to Flush(), which writes everything anew. writeValue()
 * and readValue() must agree on tags and field order, as fileBytes() and load() must on the layout
 * around them.
 */
#include "files/local_storage.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "base/bytes.h"
#include "platform/files.h"
#include "platform/trace.h"

namespace {

using Value = kv_LocalStorage::Value;
using Purchases = kv_LocalStorage::Purchases;

constexpr std::uint32_t MAGIC = 0x4C444236;  // "LDB6"

// The number stands in the file before each value, so the order must stay. Type_int is read but
// not written, since writeValue() stores integers as Type_Number.
enum LSaveType : std::int16_t { Type_Undefined = -1, Type_String, Type_Number, Type_int, Type_Boolean, Type_VInven };

kv_Ref<kv_LocalStorage>& instance = *new kv_Ref<kv_LocalStorage>;

template <class T>
std::optional<T> as(const Value* value) {
  const T* found = std::get_if<T>(value);
  return found ? std::optional(*found) : std::nullopt;
}

std::optional<double> asNumber(const Value* value) {
  if (const auto whole = as<std::int32_t>(value)) return *whole;
  return as<double>(value);
}

// Holds values to the widths of the file: 16 bits for the length of a text, a signed 16-bit count
// for purchases. Numbers and flags always fit.
bool fitsFile(const Value& value) {
  const auto fits = [](const std::string& text) { return text.size() <= UINT16_MAX; };
  if (const auto* text = std::get_if<std::string>(&value)) return fits(*text);
  const auto* purchases = std::get_if<Purchases>(&value);
  return !purchases || (purchases->size() <= INT16_MAX && std::ranges::all_of(*purchases, [&](const auto& one) {
                          return fits(one.BillingSessionKey) && fits(one.transactionId) && fits(one.receipt);
                        }));
}

Purchases readPurchases(kv_ByteReader& in) {
  // Three empty texts with a two-byte length each. A negative count, as a damaged file may hold,
  // becomes 0 below.
  constexpr std::size_t SMALLEST = 6;
  Purchases purchases(in.count(std::uint64_t(std::max<int>(in.i16(), 0)), SMALLEST));
  for (auto& one : purchases)
    for (std::string* text : {&one.BillingSessionKey, &one.transactionId, &one.receipt}) *text = in.text();
  return purchases;
}

std::optional<Value> readValue(kv_ByteReader& in) {
  switch (in.i16()) {
    case Type_String:
      return std::string(in.text());
    case Type_Number:
      // The number's bytes are consumed even if it is refused, so reading goes on at the next key.
      if (const double number = in.f64(); std::isfinite(number)) return number;
      return std::nullopt;
    case Type_int:
      return in.i32();
    case Type_Boolean:
      return in.flag();
    case Type_VInven:
      return readPurchases(in);
    default:
      return std::nullopt;
  }
}

void writeValue(kv_ByteWriter& out, const Value& value) {
  // asNumber() accepts integers and reals, so an integer 5 comes back as the real 5.0 after a
  // restart. A double holds every 32-bit integer exactly.
  if (const auto number = asNumber(&value)) {
    out.i16(Type_Number), out.f64(*number);
  } else if (const auto* flag = std::get_if<bool>(&value)) {
    out.i16(Type_Boolean), out.flag(*flag);
  } else if (const auto* text = std::get_if<std::string>(&value)) {
    out.i16(Type_String), out.text(*text);
  } else {
    const auto& purchases = std::get<Purchases>(value);
    out.i16(Type_VInven), out.i16(std::int16_t(purchases.size()));
    for (const auto& one : purchases)
      out.text(one.BillingSessionKey), out.text(one.transactionId), out.text(one.receipt);
  }
}

}  // namespace

kv_LocalStorage& kv_LocalStorage::INST() {
  if (!instance || instance->IsGone()) instance = kv_Make<kv_LocalStorage>();
  return *instance;
}

void kv_LocalStorage::reset() {
  const auto old = std::exchange(instance, nullptr);
  if (!old) return;
  // Has to come before dispose(), which drops the values and the mark that a save is due.
  old->Flush();
  old->dispose();
}

kv_LocalStorage::kv_LocalStorage() {
  load();
  m_saveTimer.onTimer = {this, [this] { Flush(); }};
  for (const auto* event : {&platform::EXITING, &platform::DEACTIVATE, &platform::SUSPEND})
    platform::application().add<&kv_LocalStorage::Flush>(*event, this, INT_MIN);  // the others still store something
}

void kv_LocalStorage::dispose() {
  m_saveTimer.stop();
  m_store.clear();
  // Otherwise a later Flush() would write the emptied store over the file.
  m_isDue = false;
  kv_IBase::dispose();
}

bool kv_LocalStorage::Set(std::uint32_t type, std::uint32_t key, Value value) {
  if (!fitsFile(value)) return false;
  m_store[type].insert_or_assign(key, std::move(value));
  Invalidate();
  return true;
}

void kv_LocalStorage::Free(std::uint32_t type, std::uint32_t key) {
  if (const auto slot = m_store.find(type); slot != m_store.end()) slot->second.erase(key);
  Invalidate();
}

// The pointer leads into the map: it holds until the key is freed or the store is disposed, and a
// Set() of the same key changes the value behind it.
const Value* kv_LocalStorage::Get(std::uint32_t type, std::uint32_t key) const {
  const auto slot = m_store.find(type);
  if (slot == m_store.end()) return nullptr;
  const auto found = slot->second.find(key);
  return found == slot->second.end() ? nullptr : &found->second;
}

std::optional<double> kv_LocalStorage::GetNumber(std::uint32_t type, std::uint32_t key) const {
  return asNumber(Get(type, key));
}

std::optional<bool> kv_LocalStorage::GetBoolean(std::uint32_t type, std::uint32_t key) const {
  return as<bool>(Get(type, key));
}

std::optional<std::string> kv_LocalStorage::GetText(std::uint32_t type, std::uint32_t key) const {
  return as<std::string>(Get(type, key));
}

void kv_LocalStorage::Invalidate() {
  m_isDue = true;
  m_saveTimer.start();
}

void kv_LocalStorage::Flush() {
  m_saveTimer.reset();
  if (!m_isDue) return;
  m_isDue = !platform::writeFile(PATH, fileBytes());
  if (m_isDue) platform::trace(std::string("[Local storage] failed to save ") + PATH);
}

void kv_LocalStorage::load() {
  const std::string file = platform::readFile(PATH).value_or("");
  kv_ByteReader in(file);
  if (in.u32() != MAGIC) return;
  for (std::uint32_t types = in.u32(); types > 0 && in.ok(); --types) {
    const std::uint32_t type = in.u32();
    for (std::uint32_t keys = in.u32(); keys > 0 && in.ok(); --keys) {
      const std::uint32_t key = in.u32();
      auto value = readValue(in);
      // The reader is asked after the value was read, so one cut off by the end of the file is not
      // stored, while those before it stay.
      if (value && in.ok()) m_store[type].insert_or_assign(key, std::move(*value));
    }
  }
}

std::string kv_LocalStorage::fileBytes() const {
  kv_ByteWriter out;
  out.u32(MAGIC), out.u32(std::uint32_t(m_store.size()));
  for (const auto& [type, values] : m_store) {
    out.u32(type), out.u32(std::uint32_t(values.size()));
    for (const auto& [key, value] : values) out.u32(key), writeValue(out, value);
  }
  return out.bytes;
}

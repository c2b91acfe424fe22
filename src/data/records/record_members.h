#pragma once

#include <array>
#include <string_view>
#include <type_traits>
#include <utility>

// Takes a record apart into its members, in order:
//   kv_WithMembers(record, [](auto&... member) { (use(member), ...); });
// A struct without constructors allows that, and the compiler prints the name of a member whose address is a template
// argument. That is all the magic there is.
// clang-format off

struct kv_Anything { template <class T> operator T() const; };
template <class T, class... Taken>
consteval int kv_MemberCount() {
  if constexpr (requires { T{Taken{}..., kv_Anything{}}; }) return kv_MemberCount<T, Taken..., kv_Anything>();
  return sizeof...(Taken);
}
#define KV_8(p) p##1, p##2, p##3, p##4, p##5, p##6, p##7, p##8
#define KV_TAKE(n, ...) if constexpr (count == n) { auto& [__VA_ARGS__] = record; return use(__VA_ARGS__); } else
#define KV_TAKE8(n, ...) KV_TAKE(n + 1, __VA_ARGS__ z1) KV_TAKE(n + 2, __VA_ARGS__ z1, z2)          \
  KV_TAKE(n + 3, __VA_ARGS__ z1, z2, z3) KV_TAKE(n + 4, __VA_ARGS__ z1, z2, z3, z4)                 \
  KV_TAKE(n + 5, __VA_ARGS__ z1, z2, z3, z4, z5) KV_TAKE(n + 6, __VA_ARGS__ z1, z2, z3, z4, z5, z6) \
  KV_TAKE(n + 7, __VA_ARGS__ z1, z2, z3, z4, z5, z6, z7) KV_TAKE(n + 8, __VA_ARGS__ KV_8(z))
#define KV_32 KV_8(a), KV_8(b), KV_8(c), KV_8(d)
#define KV_64 KV_32, KV_8(e), KV_8(f), KV_8(g), KV_8(h)
template <class T>
constexpr auto kv_WithMembers(T& record, auto&& use) {
  constexpr int count = kv_MemberCount<std::remove_const_t<T>>();
  if constexpr (count == 0) return use(); else
  KV_TAKE8(0, ) KV_TAKE8(8, KV_8(a), ) KV_TAKE8(16, KV_8(a), KV_8(b), ) KV_TAKE8(24, KV_8(a), KV_8(b), KV_8(c), )
  KV_TAKE8(32, KV_32, ) KV_TAKE8(40, KV_32, KV_8(e), ) KV_TAKE8(48, KV_32, KV_8(e), KV_8(f), )
  KV_TAKE8(56, KV_32, KV_8(e), KV_8(f), KV_8(g), ) KV_TAKE8(64, KV_64, ) KV_TAKE8(72, KV_64, KV_8(i), )
  KV_TAKE8(80, KV_64, KV_8(i), KV_8(j), ) KV_TAKE8(88, KV_64, KV_8(i), KV_8(j), KV_8(k), )
  static_assert(count <= 96, "too many members: add a line of KV_TAKE8");
}
#undef KV_64
#undef KV_32
#undef KV_TAKE8
#undef KV_TAKE
#undef KV_8

// Room for a record that is never made. Its members have addresses all the same.
template <class T> union kv_Room { char none; T record; constexpr kv_Room() : none() {} constexpr ~kv_Room() {} };
template <class T> inline constexpr kv_Room<T> kv_room;
struct kv_Address { const void* member; };
template <class T> inline constexpr auto kv_addresses = kv_WithMembers(kv_room<T>.record, [](auto&... member) {
  return std::array<kv_Address, sizeof...(member)>{kv_Address{&member}...};
});
// … kv_Address{((const void*)(& kv_room<Row>.….Row::m_cidKey))}]
template <class T, kv_Address Member> constexpr const char* kv_PrintMember() { return __PRETTY_FUNCTION__; }
template <class T> inline constexpr auto kv_printedMembers = []<std::size_t... I>(std::index_sequence<I...>) {
  return std::array<const char*, sizeof...(I)>{kv_PrintMember<T, kv_addresses<T>[I]>()...};
}(std::make_index_sequence<kv_addresses<T>.size()>());
constexpr std::string_view kv_NameIn(std::string_view printed) {
  printed = printed.substr(0, printed.find_last_not_of(")}]") + 1);
  return printed.substr(printed.find_last_of(":.") + 1);
}
struct kv_NameCheck { int m_first, m_uid; };
static_assert(kv_NameIn(kv_printedMembers<kv_NameCheck>[1]) == "m_uid", "this compiler prints names in another way");
// clang-format on

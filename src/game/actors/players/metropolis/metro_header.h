#pragma once

#include <cstdint>
#include <string>

#include "objects/ref.h"

class kv_TextLabel;
class Net_User;

// The label over a user in the metropolis: the guild's name above its own. Its colours tell the player from friends and
// others, and the player's guild from other guilds.
namespace EntityHelper {

std::uint32_t GetMetroHeaderTextColor(const Net_User& user);
std::uint32_t GetMetroHeaderGuildTextColor(const Net_User& user);  // 0 without a guild
std::string GetMetroHeaderText(const Net_User& user);
void SetMetroEntityHeaderText(const Net_User& user, kv_TextLabel& label);

}  // namespace EntityHelper

// Holds that label for its user, while that is in view.
class MetroHeader {
 public:
  explicit MetroHeader(const Net_User& user) : m_user(user) {}

  kv_TextLabel* label() const { return m_label.get(); }
  void setInView(bool inView);
  void invalidate(bool force);  // builds it anew when forced, or when the name's colour has changed

 private:
  const Net_User& m_user;
  kv_Ref<kv_TextLabel> m_label;
};

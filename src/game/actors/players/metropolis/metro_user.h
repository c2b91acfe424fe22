#pragma once

#include "game/actors/players/metropolis/metro_header.h"
#include "game/actors/players/net_user.h"

// Another user who walks in the metropolis. It has a label over its head, and neither face image nor dragon form.
class Metro_User final : public Net_User {
 public:
  Metro_User(std::uint32_t id, int cid, int classCid, int level, int classLv, int gender, std::string userName,
             std::string guildName)
      : Net_User(id, cid, classCid, level, classLv, gender, std::move(userName)), m_guildName(std::move(guildName)) {}

  void dispose() override {
    m_guildName.clear();
    m_header.setInView(false);
    Net_User::dispose();
  }

  const std::string& GuildName() const { return m_guildName; }            // empty: none
  void setGuildName(std::string name) { m_guildName = std::move(name); }  // shows after Invalidate_HeaderText(true)

  void SetInBound(bool inView) override {
    Net_User::SetInBound(inView);
    m_header.setInView(inView && !IsGone());
  }
  kv_TextLabel* HeaderText() const override { return m_header.label(); }
  void Invalidate_HeaderText(bool force = false) override { m_header.invalidate(force); }

 private:
  void TrySnapshot() override {}
  void InitTransformer() override {}

  std::string m_guildName;
  MetroHeader m_header{*this};
};

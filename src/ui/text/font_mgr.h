#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "objects/client_state.h"
#include "objects/ref.h"

class kv_Font final : public kv_IBase {
 public:
  kv_Font(std::string alias, std::string family, bool isEmbedded)
      : m_fontByName(std::move(alias)), m_familyName(std::move(family)), m_bIsEmbed(isEmbedded) {}

  const std::string& fontByName() const { return m_fontByName; }  // the alias; "global" for those of the device
  const std::string& familyName() const { return m_familyName; }  // as a text field takes it
  bool embedFont() const { return m_bIsEmbed; }                   // comes with the client

 private:
  const std::string m_fontByName, m_familyName;
  const bool m_bIsEmbed;
};

// The fonts by their aliases: "sysfont", and where they are installed "basicfont" and "subfont01". It needs no engine.
class kv_FontMgr final : public kv_IBase {
 public:
  static kv_FontMgr& INST();  // made on first use, and again after dispose()

  // Formats keep the font that they have got before.
  static inline bool& ForceUsingDefaultFont = kv_ClientState<bool>();

  kv_FontMgr();
  void dispose() override;

  const kv_Ref<kv_Font>& GetFont(std::string_view alias) const;  // the default one for an unknown alias
  const kv_Ref<kv_Font>& defaultSystemFont() const;
  void InitEmbedFont();
  static std::vector<std::string> EnumerateSystemFont();

 private:
  std::vector<kv_Ref<kv_Font>> m_deviceFonts;
  std::map<std::string, kv_Ref<kv_Font>, std::less<>> m_fonts;
};

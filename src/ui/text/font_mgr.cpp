/*
 * Keeps font records by alias and answers each lookup with one of them, falling back to the first
 * device family. The constructor enters that fallback before the carried fonts, and the single
 * instance is made again once it has been disposed of.
 */
#include "ui/text/font_mgr.h"

#include "platform/text/fonts.h"

namespace {

constexpr const char* DEVICE_FAMILIES[] = {"_sans", "_serif", "_typewriter"};
constexpr std::pair<const char*, const char*> CARRIED[] = {{"basicfont", "Quicksand Bold"},
                                                           {"subfont01", "Quicksand Medium"}};

kv_Ref<kv_FontMgr>& instance = *new kv_Ref<kv_FontMgr>;

}  // namespace

kv_FontMgr& kv_FontMgr::INST() {
  if (!instance || instance->IsGone()) kv_Make<kv_FontMgr>();
  return *instance;
}

kv_FontMgr::kv_FontMgr() {
  // Registers itself, which is why INST() can ignore what kv_Make returns.
  instance = this;
  for (const char* family : DEVICE_FAMILIES) m_deviceFonts.push_back(kv_Make<kv_Font>("global", family, false));
  m_fonts["sysfont"] = m_deviceFonts.front();
  InitEmbedFont();
}

void kv_FontMgr::dispose() {
  m_deviceFonts.clear();
  m_fonts.clear();
  kv_IBase::dispose();
}

void kv_FontMgr::InitEmbedFont() {
  // A family that is not installed gets no entry, so its alias leads to sysfont. Calling this
  // again keeps the fonts already entered.
  for (const auto& [alias, family] : CARRIED)
    if (platform::hasFont(family)) m_fonts.try_emplace(alias, kv_Make<kv_Font>(alias, family, true));
}

// The result refers into the map, so copy the kv_Ref if it has to outlast dispose().
const kv_Ref<kv_Font>& kv_FontMgr::GetFont(std::string_view alias) const {
  const auto found = m_fonts.find(alias);
  return ForceUsingDefaultFont || found == m_fonts.end() ? defaultSystemFont() : found->second;
}

const kv_Ref<kv_Font>& kv_FontMgr::defaultSystemFont() const { return m_fonts.at("sysfont"); }

std::vector<std::string> kv_FontMgr::EnumerateSystemFont() {
  std::vector<std::string> names = platform::fontFamilies();
  names.insert(names.begin(), std::begin(DEVICE_FAMILIES), std::end(DEVICE_FAMILIES));
  return names;
}

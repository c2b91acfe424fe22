#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/text/string_helper.h"

namespace pugi {
class xml_node;
}

struct kv_TextL10NInfo {
  std::uint32_t m_unKey = 0;
  bool m_bHtml = false;
  std::string m_Text;
};

// Every text that the game shows, by its id, in the language of NationCode. Filled once at start-up. What it gives
// holds until dispose(), and looking up a text allocates nothing.
class kv_TextL10N {
 public:
  static kv_TextL10N& INST();
  static inline std::string NationCode = "jpn";  // names the folder of the texts; set it before they load

  // Reads the bodies that the list file names. What is missing or broken is reported, and the rest is read.
  void LoadTextXml();
  bool Load(std::string_view file);
  void dispose();  // forgets all texts

  // Of several XML rows with one id the first stands; a binary row replaces what is there.
  void DeserializeXMLs(const pugi::xml_node& root);
  bool DeserializeBinarys(std::string_view bytes);  // false if it is cut off; the rows before that stay
  void SerializeXMLs(pugi::xml_node& root) const;
  std::string SerializeBinarys() const;

  // Id 0 is the empty text. An id without a text shows itself, as "TID 123".
  const std::string& Get(std::uint32_t id) const;
  const kv_TextL10NInfo* GetInfo(std::uint32_t id) const;

  // The text with the values in the places of {0}, {1} …; a place without a value stays.
  template <class... Values>
  std::string GetFormat(std::uint32_t id, const Values&... values) const {
    return qd_StringHelper::formatString(Get(id), {values...});
  }

 private:
  std::vector<const kv_TextL10NInfo*> inOrder() const;

  std::unordered_map<std::uint32_t, kv_TextL10NInfo> m_texts;
  mutable std::unordered_map<std::uint32_t, std::string> m_missing;  // what Get() gave for them
};

namespace qd_LocalizeHelper {

// Where a picture with writing on it lies for the player's language. A name that is a path already stays, as do "" and
// "None".
std::string FindImageFontURL(std::string_view name);

}  // namespace qd_LocalizeHelper

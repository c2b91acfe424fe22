/*
 * Writes one file of texts, then makes the list of the XML files in its folder anew.
 */
#include "forge/text_body.h"

#include <pugixml.hpp>
#include <sstream>

#include "forge/io.h"
#include "forge/side_by_side.h"

void writeTextBody(const std::string& folder, const std::string& name,
                   const std::map<std::uint32_t, std::string>& texts) {
  pugi::xml_document document;
  pugi::xml_node root = document.append_child("TextInfos");
  for (const auto& [id, text] : texts) {
    pugi::xml_node row = root.append_child("TextInfo");
    row.append_attribute("Key") = id;
    // "<b>Go</b>" counts as HTML, "Go" does not.
    row.append_attribute("IsHTML") = text.starts_with('<');
    row.append_attribute("Text") = text.c_str();
  }
  std::ostringstream body;
  document.save(body);
  const std::string place = folder + "/l10n/data/jpn";
  writeOrThrow(place + "/" + name, body.str());

  // The own file is written already, so whoever holds the lock last lists the files of all who
  // came before.
  const FolderLock lock(place);  // other sources of texts are forged meanwhile
  std::string list;
  for (const auto& [file, isFolder] : platform::listFolder(place))
    if (file.ends_with(".xml")) list += file + "\r\n";
  writeOrThrow(place + "/textlistinfo.csv", list);
}

/*
 * Joins the written texts with the constants that the code knows and writes two files: the ids by
 * name, and the texts by id. Named texts are numbered from FIRST_NAMED_ID in the order of TIDs().
 * Each constant takes its line out of the map, so whatever is left must have a number for a name,
 * or it is a mistake.
 */
#include <fmt/format.h>

#include <map>
#include <nlohmann/json.hpp>
#include <sstream>
#include <stdexcept>

#include "base/text/string_helper.h"
#include "data/constants/const_parser.h"
#include "forge/format.h"
#include "forge/io.h"
#include "forge/text_body.h"

namespace {

constexpr std::uint32_t FIRST_NAMED_ID = 7300001;

// "BTN_OK = OK", or a number where code knows no name; "\n" is a line break.
std::map<std::string, std::string> readLines(const std::string& source) {
  std::map<std::string, std::string> texts;
  std::istringstream lines(readOrThrow(source));
  for (std::string line; std::getline(lines, line);) {
    if (line.empty() || line[0] == '#') continue;
    // The first sign splits the line, so "A = b = c" gives A the text "b = c". An empty text still
    // needs the blank after the sign.
    const auto sign = line.find(" = ");
    if (sign == line.npos) throw std::runtime_error(fmt::format("{}: \"{}\" is no text", source, line));
    const std::string name = line.substr(0, sign);
    const std::string text = qd_StringHelper::ReplaceAll(line.substr(sign + 3), "\\n", "\n");
    if (!texts.emplace(name, text).second) throw std::runtime_error(fmt::format("{}: {} stands twice", source, name));
  }
  return texts;
}

// A text that nobody has written yet shows its name and the values that it gets.
std::string textOf(const kv_Constant& id, std::map<std::string, std::string>& texts) {
  const auto written = texts.extract(std::string(id.name));
  std::string text = written ? written.mapped() : std::string(id.name);
  // With two placeholders an unwritten SCORE becomes "SCORE {0} {1}". A written text must hold
  // each of them itself.
  for (int i = 0; i < id.placeholders; ++i) {
    const std::string place = fmt::format("{{{}}}", i);
    if (text.find(place) != text.npos) continue;
    if (written) throw std::runtime_error(fmt::format("the text {} has no {}", id.name, place));
    text += ' ' + place;
  }
  return text;
}

}  // namespace

void forgeTexts(const std::string& source, const std::string& folder) {
  auto lines = readLines(source);
  nlohmann::json ids;
  std::map<std::uint32_t, std::string> texts;
  // The id moves on only in the loop's last statement, so both maps get the same one.
  for (std::uint32_t id = FIRST_NAMED_ID; const kv_Constant& constant : kv_ConstParser::TIDs()) {
    texts[id] = textOf(constant, lines);
    ids[std::string(constant.name)] = id++;
  }
  for (const auto& [number, text] : lines) {
    if (!qd_StringHelper::isDigitNumber(number)) throw std::runtime_error("no text is called " + number);
    texts[std::uint32_t(std::stoul(number))] = text;
  }
  writeOrThrow(folder + "/const/const_tids.dat", ids.dump(1));
  writeTextBody(folder, "texts.xml", texts);
}

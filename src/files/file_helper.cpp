/*
 * Loads and saves texts, tables, XML and pictures, from local paths, from the packs by key, or
 * from the web. Local loads go through Load_Binary_Local, and texts from either source through
 * textOf. The picture loaders meet in decode, which works in the background and hands the result
 * to answerAfterPause. XML is written through WriteUTFBytesFromXML, which sets the line ends.
 */
#include "files/file_helper.h"

#include <cstdint>
#include <pugixml.hpp>
#include <span>
#include <sstream>
#include <utility>

#include "base/bytes.h"
#include "base/events/event_helper.h"
#include "base/maths/math_helper.h"
#include "base/misses.h"
#include "files/content.h"
#include "files/loader_manager.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "platform/connections/http.h"
#include "platform/files.h"
#include "platform/pictures/bitmap.h"
#include "platform/text/letters.h"
#include "platform/workers.h"

namespace qd_FileHelper {

namespace {

std::optional<std::string> textOf(std::string_view bytes) {
  const std::string_view text = kv_DecodeText(bytes);
  return text.empty() ? std::nullopt : std::optional<std::string>(text);
}

// During a pause it posts itself again as an event, until a call finds the pause over. The capture
// is by value, since the references would be dead by then.
void answerAfterPause(const PictureCall& answer, const kv_Ref<platform::Bitmap>& picture) {
  if (qd_EventHelper::isPause()) qd_EventHelper::DispatchEvent(0, [=] { answerAfterPause(answer, picture); });
  else answer(picture);
}

void decode(std::string bytes, std::int64_t mostPixels, const PictureCall& answer) {
  using Picture = std::optional<platform::Pixels>;
  // The closure owns the bytes, so they last as long as the background work, whatever the caller
  // does with its own.
  const auto decode = [bytes = std::move(bytes), mostPixels] {
    return platform::decodeImage({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()}, mostPixels);
  };
  platform::inBackground<Picture>(decode, [answer](Picture& picture) {
    // A picture that could not be decoded becomes null here and waits for the end of a pause like
    // any other answer.
    answerAfterPause(answer, picture ? kv_Make<platform::Bitmap>(std::move(*picture)) : nullptr);
  });
}

void decode(const kv_Content& content, std::int64_t mostPixels, const PictureCall& answer) {
  // The bytes are copied for the background, so the content may go away meanwhile. Without bytes
  // the caller gets null at once, before this function returns.
  if (content.bytes) decode(*content.bytes, mostPixels, answer);
  else answer(nullptr);
}

}  // namespace

std::optional<std::string> Load_Binary_Local(const std::string& path) {
  // The path as written has to come first: where the case of names counts, the normal form may
  // name another file or none.
  if (auto bytes = platform::readFile(path)) return bytes;
  return platform::readFile(qd_PathHelper::ConvPathFormat(path));
}

std::shared_ptr<const pugi::xml_document> Load_XML_Local(const std::string& path) {
  auto bytes = Load_Binary_Local(path);
  std::string ignored;
  return bytes ? kv_ParseXml(std::move(*bytes), ignored) : nullptr;
}

std::optional<std::string> Load_UTF_local(const std::string& path) {
  const auto bytes = Load_Binary_Local(path);
  return bytes ? textOf(*bytes) : std::nullopt;
}

std::optional<std::string> Load_UTF(std::string_view key) {
  const kv_Content content = kv_PackFactory::INST().OpenFile(key);
  return content.bytes ? textOf(*content.bytes) : std::nullopt;
}

kv_Ref<kv_CSV> Load_CSV(std::string_view key) {
  auto text = Load_UTF(key);
  return text ? kv_Make<kv_CSV>(std::move(*text)) : nullptr;
}

bool Save_XML(const pugi::xml_document& xml, const std::string& path) {
  std::string text;
  qd_IOHelper::WriteUTFBytesFromXML(text, xml);
  return platform::writeFile(path, text);
}

bool Save_Text(std::string_view text, const std::string& path) {
  // 65535 bytes is the most that a 16-bit length can tell. A longer text is refused before the
  // file is touched.
  if (text.size() > UINT16_MAX) return false;
  kv_ByteWriter records;
  // The line break goes through text() too, so between two saved texts a reader meets it as a
  // record of its own. The first text of a new file has none before it.
  if (platform::fileExists(path)) records.text("\r\n");
  records.text(text);
  return platform::appendFile(path, records.bytes);
}

void Load_Binary_Remote(std::string url, const kv_Call<std::string&>& complete,
                        const kv_Call<const platform::IoError&>& failed, bool noCashing) {
  // "a.png" gets "?random=17", while "a.png?v=2" already has a query and gets "&random=17".
  if (noCashing)
    url +=
        (url.find('?') == url.npos ? "?random=" : "&random=") + std::to_string(qd_MathHelper::RandomRangeInt(0, 10000));
  platform::httpGet(url, [complete, failed](platform::HttpAnswer& answer) {
    if (answer.ok()) complete(answer.body);
    else failed(answer.error);
  });
}

void Load_Image(std::string_view key, const PictureCall& answer) {
  // The key is copied because the view may have ended when the answer comes. Only a file that did
  // not open is reported as a miss, not one that fails to decode; both answer null.
  kv_PackFactory::INST().OpenFileAsync(key, [answer, path = std::string(key)](int, const kv_Content& content) {
    if (!content && kv_PackFactory::IsValidResource(path)) kv_Misses::report(kv_MissKind::FILE, path);
    decode(content, platform::MOST_PIXELS, answer);
  });
}

void Load_Image_Native(const std::string& path, const PictureCall& answer) {
  kv_LoaderManager::INST().Load(
      path, {}, [answer](kv_Loaded& loaded) { decode(loaded.content, platform::MOST_PIXELS_FROM_WEB, answer); });
}

void Load_ImageFromBytesAndDestory(std::string bytes, const PictureCall& answer) {
  decode(std::move(bytes), platform::MOST_PIXELS, answer);
}

}  // namespace qd_FileHelper

// Appends to what `out` already holds. pugixml ends its lines with LF alone, so a CR is put before
// each one.
void qd_IOHelper::WriteUTFBytesFromXML(std::string& out, const pugi::xml_document& xml) {
  std::ostringstream text;
  xml.save(text, "  ", pugi::format_default, pugi::encoding_utf8);
  for (const char letter : text.view()) {
    if (letter == '\n') out += '\r';
    out += letter;
  }
}

bool qd_IOHelper::WriteMultiByteFromXML(std::string& out, const std::string& charSet, const pugi::xml_document& xml) {
  std::string text;
  WriteUTFBytesFromXML(text, xml);
  const auto converted = platform::toCharSet(text, charSet);
  // `out` grows only when the conversion succeeded, so a failure leaves it as it was.
  out += converted.value_or("");
  return converted.has_value();
}

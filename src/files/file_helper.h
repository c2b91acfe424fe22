#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "files/csv.h"
#include "objects/call.h"
#include "platform/io_error.h"

namespace platform {
class Bitmap;
}
namespace pugi {
class xml_document;
}

// What there is to reading and writing files beside platform/files.h, and pictures and downloads outside the packs.
namespace qd_FileHelper {

// The path as it is written, else in the normal form of keys.
std::optional<std::string> Load_Binary_Local(const std::string& path);
std::shared_ptr<const pugi::xml_document> Load_XML_Local(const std::string& path);  // null also when it does not parse

// Texts without the mark of their encoding. None when the file is missing or empty; a key whose file is opened as a
// table or a document gives none either.
std::optional<std::string> Load_UTF_local(const std::string& path);
std::optional<std::string> Load_UTF(std::string_view key);
kv_Ref<kv_CSV> Load_CSV(std::string_view key);

bool Save_XML(const pugi::xml_document& xml, const std::string& path);
// Adds a record to the file: the text with its length in 16 bits. False for a longer one.
bool Save_Text(std::string_view text, const std::string& path);

// `noCashing` makes the address a new one for every cache on the way.
void Load_Binary_Remote(std::string url, const kv_Call<std::string&>& complete,
                        const kv_Call<const platform::IoError&>& failed, bool noCashing = false);

// PNG and JPEG, decoded beside the main thread. The answer is null when there is no such picture, and waits while the
// late calls are paused.
using PictureCall = kv_Call<kv_Ref<platform::Bitmap>>;
void Load_Image(std::string_view key, const PictureCall& answer);
// Also of a web address. None of more than platform::MOST_PIXELS_FROM_WEB.
void Load_Image_Native(const std::string& path, const PictureCall& answer);
void Load_ImageFromBytesAndDestory(std::string bytes, const PictureCall& answer);

}  // namespace qd_FileHelper

namespace qd_IOHelper {

// With CR LF. The second writes nothing and gives false when nobody knows the character set.
void WriteUTFBytesFromXML(std::string& out, const pugi::xml_document& xml);
bool WriteMultiByteFromXML(std::string& out, const std::string& charSet, const pugi::xml_document& xml);

}  // namespace qd_IOHelper

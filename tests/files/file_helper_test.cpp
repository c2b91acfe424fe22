/*
 * Runs the loading helpers against real files in a fresh folder and a local HTTP server, covering
 * texts, tables, XML, pictures and web requests. Pictures and web answers arrive through callbacks
 * during later turns, so those tests collect them in a log and keep turning until it fills. The
 * log also fixes the order, because a new request is made after the previous answer has come.
 */
#include "files/file_helper.h"

#include <gtest/gtest.h>

#include <pugixml.hpp>

#include "base/events/event_helper.h"
#include "files/domain.h"
#include "files/installed_files.h"
#include "files/pack_factory.h"
#include "files/url_loader_helper.h"
#include "fresh_folder.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "platform/pictures/bitmap.h"
#include "server/http_server.h"
#include "support/turns.h"

namespace {

using platform::readFile, platform::writeFile;

class FileHelper : public testing::Test {
 protected:
  // Storage and asset lookups share one folder, so a file written under app-storage:/ is also
  // found by its bare key.
  FileHelper() {
    platform::setStorageFolder(m_folder.path());
    kv_DOMAIN::SetFolders(m_folder.path(), "");
  }
  FreshFolder m_folder;
};

TEST_F(FileHelper, TextsAndDocuments) {
  // Both texts begin with a UTF-8 byte order mark, which must not reach the caller. The second has
  // nothing after it and therefore counts as no text at all.
  writeFile("app-storage:/a.txt", "\xEF\xBB\xBFtext");
  writeFile("app-storage:/empty.txt", "\xEF\xBB\xBF");
  writeFile("app-storage:/t.csv", "a,b");
  // Scheme, slashes and file name are matched loosely: capitals and a backslash still lead to
  // a.txt.
  EXPECT_EQ(qd_FileHelper::Load_UTF_local("APP-STORAGE:\\A.TXT"), "text");
  EXPECT_EQ(qd_FileHelper::Load_UTF("A.txt"), "text");
  EXPECT_EQ(qd_FileHelper::Load_UTF("empty.txt"), std::nullopt);
  // The .csv ending decides here, not the content: t.csv holds plain text, yet neither Load_UTF
  // nor Load_CSV returns it, while Load_CSV parses a.txt.
  EXPECT_EQ(qd_FileHelper::Load_UTF("t.csv"), std::nullopt);
  EXPECT_EQ(qd_FileHelper::Load_CSV("a.txt")->GetTokens(0).at(0), "text");
  EXPECT_FALSE(qd_FileHelper::Load_CSV("t.csv"));

  pugi::xml_document xml;
  xml.append_child("kv").append_child("name").text() = "日本 & co";
  ASSERT_TRUE(qd_FileHelper::Save_XML(xml, "app-storage:/d.xml"));
  // The saved form is fixed to the byte: CRLF line ends, two spaces of indent, and UTF-8 without
  // an encoding named in the declaration.
  EXPECT_EQ(readFile("app-storage:/d.xml"),
            "<?xml version=\"1.0\"?>\r\n<kv>\r\n  <name>日本 &amp; co</name>\r\n</kv>\r\n");
  EXPECT_STREQ(qd_FileHelper::Load_XML_Local("app-storage:/d.xml")->document_element().child_value("name"),
               "日本 & co");
  EXPECT_FALSE(qd_FileHelper::Load_XML_Local("app-storage:/a.txt"));
  EXPECT_FALSE(qd_FileHelper::Load_XML_Local("app-storage:/none.xml"));

  std::string text;
  xml.reset();
  xml.append_child("kv").text() = "日ü";
  EXPECT_TRUE(qd_IOHelper::WriteMultiByteFromXML(text, "shift_jis", xml));
  // 93 FA is 日 in Shift_JIS. That encoding has no ü, so a question mark takes its place and the
  // call still succeeds; an unknown encoding name makes it fail.
  EXPECT_EQ(text, "<?xml version=\"1.0\"?>\r\n<kv>\x93\xFA?</kv>\r\n");
  EXPECT_FALSE(qd_IOHelper::WriteMultiByteFromXML(text, "runes", xml));
}

TEST_F(FileHelper, TextRecordsCarryTheirLength) {
  const std::string path = "app-storage:/report.txt";
  EXPECT_TRUE(qd_FileHelper::Save_Text("one", path));
  EXPECT_TRUE(qd_FileHelper::Save_Text("two", path));
  // The length is stored in 16 bits, so 65535 is the largest that fits. The refused text must
  // leave the file as it was.
  EXPECT_FALSE(qd_FileHelper::Save_Text(std::string(65536, 'x'), path));
  // Records are appended as a low-byte-first length and the bytes. The line break between them is
  // a record of its own with length 2, giving 5 + 4 + 5 = 14 bytes.
  EXPECT_EQ(readFile(path), std::string("\3\0one\2\0\r\n\3\0two", 14));
}

TEST_F(FileHelper, PicturesFromKeysAndTheWebWaitForTheEndOfAPause) {
  // The picture is two pixels wide and one high, so a successful load logs "2 ".
  const auto png = platform::encodePng({2, 1, true, {255, 0, 0, 255, 0, 0, 0, 0}});
  const std::string bytes(png.begin(), png.end());
  const HttpServer server([&](const HttpServer::Request&) { return HttpServer::Reply{.body = bytes}; });
  writeFile(m_folder.path() + "/Media/a.png", bytes);
  writeFile(m_folder.path() + "/broken.png", "no picture");
  // The content is stored deflated and the record below says so; the two must agree for the
  // picture to be decoded.
  kv_InstalledFiles::Install({.m_Key = "installed.png", .content = platform::deflate(bytes)});
  kv_PackFactory::INST().Reset({{.key = "installed.png", .compressType = kv_ECompressType::DEFLATED}});

  std::string log;
  bool answered = false;
  const auto note = [&](const kv_Ref<platform::Bitmap>& picture) {
    log += picture ? std::to_string(picture->width()) + ' ' : "none ";
    answered = true;
  };
  // The keys take different routes: a folder file in another case, the web, an installed file,
  // undecodable bytes and a missing file. The last two still call back, with an empty picture.
  for (const std::string& key : {std::string("media/A.png"), server.address() + "/Banner.png",
                                 std::string("installed.png"), std::string("broken.png"), std::string("missing.png")}) {
    answered = false;
    qd_FileHelper::Load_Image(key, note);
    ASSERT_TRUE(turnsUntil([&] { return answered; })) << key;
  }
  EXPECT_EQ(log, "2 2 2 none none ");

  log = "";
  // Ten turns during the pause would be enough to deliver the answer if the pause did not hold it
  // back.
  qd_EventHelper::setPause(true);
  qd_FileHelper::Load_ImageFromBytesAndDestory(bytes, note);
  for (int i = 0; i < 10; ++i) platform::turn(2);
  EXPECT_EQ(log, "");
  qd_EventHelper::setPause(false);
  EXPECT_TRUE(turnsUntil([&] { return log == "2 "; }));
}

TEST_F(FileHelper, WebRequestsAnswerOrFail) {
  // The server echoes method, target and body, so the log shows exactly what was sent.
  const HttpServer server([](const HttpServer::Request& request) -> HttpServer::Reply {
    if (request.target == "/gone") return {.status = 500, .body = "Sorry"};
    return {.body = request.method + ' ' + request.target + ' ' + request.body};
  });
  std::string log;
  const auto complete = [&](std::string& text) { log += text; };
  const auto failed = [&](const platform::IoError& error) { log += "error " + std::to_string(error.id); };
  // Waits for one answer and empties the log, so the next request starts from nothing.
  const auto logged = [&] {
    EXPECT_TRUE(turnsUntil([&] { return !log.empty(); }));
    return std::exchange(log, {});
  };
  // The first list becomes the form body, the second the request headers. The server's header map
  // is asked for the name in small letters.
  qd_URLLoaderHelper::TryToRequest(server.address() + "/login", complete, failed, {{"platform", "pc"}}, {{"Gsk", "k"}});
  EXPECT_EQ(logged(), "POST /login platform=pc");
  EXPECT_EQ(server.requests().at(0).headers.at("gsk"), "k");
  qd_URLLoaderHelper::TryToRequest(server.address() + "/gone", complete, failed);
  EXPECT_EQ(logged(), "error 500");
  // The final true appends a random parameter. It joins with "?" when the address has no query and
  // with "&" when it has one; the number varies, so the text up to "=" is compared.
  qd_FileHelper::Load_Binary_Remote(server.address() + "/a", complete, failed, true);
  EXPECT_EQ(logged().substr(0, 14), "GET /a?random=");
  qd_FileHelper::Load_Binary_Remote(server.address() + "/a?b", complete, failed, true);
  EXPECT_EQ(logged().substr(0, 16), "GET /a?b&random=");
}

}  // namespace

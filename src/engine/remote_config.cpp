/*
 * Inflates and parses the settings XML into a plain struct, and builds the name of the file for a
 * version; neither function keeps state.
 */
#include "engine/remote_config.h"

#include <algorithm>
#include <pugixml.hpp>

#include "platform/deflate.h"

static constexpr std::size_t MOST_BYTES = 256 << 10;  // a real one has about a thousand

std::optional<kv_RemoteConfig> kv_RemoteConfig::read(std::string_view deflated) {
  const auto text = platform::inflate(deflated, MOST_BYTES);
  pugi::xml_document document;
  // A failed inflate or parse gives nothing, but a missing element does not: pugixml answers with
  // an empty string or 0, so its field ends up empty, 0 or false.
  if (!text || !document.load_buffer(text->data(), text->size())) return std::nullopt;
  const pugi::xml_node root = document.document_element();
  // The text must be exactly "true"; "1" or "True" counts as false.
  const auto is = [&](const char* name) { return std::string_view(root.child_value(name)) == "true"; };

  kv_RemoteConfig config;
  config.patch_url = root.child("patchinfo").attribute("address").value();
  config.patch_key = root.child("patchinfo").attribute("key").value();
  config.server_address = root.child("server").attribute("address").value();
  config.server_port = root.child("server").attribute("port").as_int();
  config.use_pyx_login = is("use_pyx_login");
  config.use_nuv_login = is("use_nuv_login");
  config.use_netcafe = is("use_netcafe");
  config.use_new_setcostume = is("use_new_setcostume");
  config.client_id = root.child_value("client_id");
  config.pyx_login_page = root.child_value("pyx_login_page");
  config.api_request = root.child_value("api_request");
  config.billing_request = root.child_value("billing_request");
  config.dunnet_request = root.child_value("dunnet_request");
  return config;
}

std::string kv_RemoteConfig::fileName(std::string_view version, std::string_view editionKey) {
  std::string name(version);
  // "0.3.012" takes the one character after "0." and becomes "0_300_000". Dots are replaced before
  // the edition key is added, so a dot within the key stays.
  if (version.starts_with("0.")) name = "0_" + std::string(version.substr(2, 1)) + "00_000";
  std::ranges::replace(name, '.', '_');
  if (!editionKey.empty()) (name += '_') += editionKey;
  return name + "._gz";
}

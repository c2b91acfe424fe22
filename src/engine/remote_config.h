#pragma once

#include <optional>
#include <string>
#include <string_view>

// Which servers the client talks to and which logins it offers, as the download host says for this version.
struct kv_RemoteConfig {
  std::string patch_url, patch_key;  // the patch server, and the folder of the installed patch files
  std::string server_address;        // game server, when the server list gives no better one
  int server_port = 0;
  bool use_pyx_login = false, use_nuv_login = false;  // the maker's portal, the platform operator
  bool use_netcafe = false, use_new_setcostume = false;
  std::string client_id, pyx_login_page;                     // of the portal
  std::string api_request, billing_request, dunnet_request;  // base addresses of the web services

  // From deflated XML. Nothing when it is damaged.
  static std::optional<kv_RemoteConfig> read(std::string_view deflated);

  // "1.002.003" gives "1_002_003._gz", versions that begin with 0 share a file for each minor digit, and an edition has
  // its key at the end.
  static std::string fileName(std::string_view version, std::string_view editionKey);
};

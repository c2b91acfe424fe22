#pragma once

#include <string>
#include <string_view>

// Content files are named by keys: relative paths in lower case with forward slashes. Native paths are what the
// platform opens: "app:/…" in the application folder, "app-storage:/…" in the writable storage folder, a path of the
// file system or a web address.
namespace qd_PathHelper {

// The normal form under which a file is known, however its key is spelt. Web addresses stay as they are.
std::string ConvPathFormat(std::string_view path);
std::string PathToSlush(std::string_view path);
std::string ToLower(std::string_view path);

bool IsRemotePath(std::string_view path);
bool IsAbsolutePath(std::string_view path);  // "app:/a", "c:/a" and "http://a", but not "/a"

// Resolves the "../" steps that a path begins with against the application folder.
std::string ConvAbsolutePath(std::string_view path);

std::string FindFileNameExt(std::string_view path);
std::string FindFileName(std::string_view path);  // without folders and up to two extensions

// False for a key from outside that would lead out of its folder, overwrite the history of installed files, or make a
// folder where a file belongs.
bool IsSafeKey(std::string_view key);

// An installed file is GetPatchLocalPath(key, "._gz").
std::string GetPatchLocalPath(std::string_view key, std::string_view postfix);
std::string GetPatchRemotePath(std::string_view key, std::string_view postfix);

}  // namespace qd_PathHelper

// Where patches come from and where they go, as the remote configuration says.
namespace kv_DefPatch {

const std::string& PATCH_URL();  // a "/" is put between it and a key
void setPATCH_URL(std::string url);
const std::string& KEY_PATH();         // folder of the installed files in the storage folder
bool setKEY_PATH(std::string folder);  // refuses one that leads out of the storage folder

}  // namespace kv_DefPatch

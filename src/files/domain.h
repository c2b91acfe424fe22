#pragma once

#include <string>
#include <string_view>

// The folders that hold the content files, and the way between a key and the file of that name in them. The working
// folder goes before the reference folder.
namespace kv_DOMAIN {

// From then on keys lead to files in these folders; before, both conversions change nothing. An empty working folder is
// none.
void SetFolders(std::string_view reference, std::string_view working);
const std::string& WorkingFolder();  // with a slash at the end

std::string CONV(std::string_view key);   // key to native path, also of a file that is not there
std::string REDO(std::string_view path);  // native path or web address to the key that shares its content

// The native path if the file is there. The key is in normal form.
const std::string* FindFile(const std::string& key);
void Refresh();  // after another program has added or removed files

std::string Generate(std::string_view path);  // lower case and forward slashes
std::string Trim(std::string_view url);       // without one leading slash

// The name with its extension, and the extension. False, and nothing changed, when there is no folder or no extension.
bool PARSE(std::string_view path, std::string& fileName, std::string& ext);
bool CHECK_FNAME(std::string_view fileName, std::string_view ext);

}  // namespace kv_DOMAIN

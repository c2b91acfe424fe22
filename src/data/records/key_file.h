#pragma once

#include <string>

#include "data/records/content_id.h"

struct kv_Content;

// Where the names of one kind of content id are written. The table of the kind holds them itself, in its second column;
// a patch may bring a key file instead, which has nothing but names and ids.
struct kv_KeyFile {
  std::string keys, info;
  bool hasIndex = true;  // else ids count the rows from 0

  // Which of the two is read, as things stand now.
  const std::string& chosen() const;
};
kv_KeyFile kv_KeyFileOf(int kind);  // of one that has names; see kv_HasNames
bool kv_HasNames(int kind);

// On any thread. False when the content is no list of names. A name that comes again gets the later id.
bool kv_ReadKeys(int kind, const kv_Content& content, kv_KeyParser& names);
std::string kv_WriteKeys(const kv_KeyParser& names);  // as bytes, by their ids

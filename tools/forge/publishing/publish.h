#pragma once

#include <map>
#include <string>

// Publishes a folder of content for the launcher, all but its install/, which comes with the application. The first
// time it goes into some packs and a few single files. The server's folder keeps a record of that; later, what has
// changed, come or gone is one higher version, and without such a file nothing happens. Throws with a message.
void publishContent(const std::string& content, const std::string& server);

std::map<std::string, std::string> filesIn(const std::string& folder);  // their paths, by their keys

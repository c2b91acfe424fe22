#pragma once

#include <string>

// What players write.

bool fits(std::string_view text, int longest);  // in characters as the client counts them
bool canBeSaid(std::string_view line);          // no client lets a longer one through

std::string lowerCase(std::string text);  // names are taken in either case

struct NameVerdict {
  int code = 0;
  std::string word;  // the forbidden one
};
NameVerdict judgeName(const std::string& name, int longest);

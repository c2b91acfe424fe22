#pragma once

#include <string>

// Forges the sample's patches, installs them, opens each published file in every mode, and then offers damaged lists
// and packs. False when one of them was accepted or changed an installed file.
bool tour(const std::string& sample);

#pragma once

#include <string>

// The world map as a PNG file, with every spot and what it offers.
void saveWorldmap(const std::string& file);

/*
 * Finds a mission's cid by key; an unknown key fails the test without stopping it.
 */
#pragma once

#include <gtest/gtest.h>

#include "data/records/content_id.h"

inline MissionCID missionNamed(std::string_view key) {
  const int cid = MissionCID::names().value(key);
  EXPECT_GT(cid, 0) << "there is no mission " << key;
  return cid;
}

/*
 * Looks up the first guide and its three steps by name and wraps their rows for changing. The
 * members do so as they are built, so the tables must be loaded before a GuideRows is made.
 */
#pragma once

#include "data/data_factory.h"
#include "data/tables/client/guide_tables.h"
#include "support/changed_row.h"

// The sample's first guide and its three steps, for tests to change.
struct GuideRows {
  static int id(std::string_view step) { return InformationCID::names().value(step); }
  static int groupId() { return InformationGroupCID::names().value("first_journey"); }
  static ChangedRow<kv_InformationInfoType> step(std::string_view name) {
    return ChangedRow(kv_DataFactory::Information().Get(id(name)));
  }

  ChangedRow<kv_InformationGroupInfoType> group{kv_DataFactory::InformationGroup().Get(groupId())};
  ChangedRow<kv_InformationInfoType> first = step("journey_brook"), second = step("journey_equipment"),
                                     third = step("journey_world");
};

#pragma once

// The codes with which the sample server refuses. Each has a row of ErrorMessageInfo in
// sample/asset/tables/messages.xml, and so has each kv_EquipRefusal.
enum Refusal : int {
  WRONG_VERSION = -32001,
  UNKNOWN_KEY_OR_PASSWORD = -32002,
  LOGGED_IN_ELSEWHERE = -32003,
  NO_SUCH_FELLOW = -32004,
  PARTY_PLACE_TAKEN = -32005,
  LAST_STORAGE_LEVEL = -32006,
  CLASS_CLOSED = -32007,
  NO_SUCH_MISSION = -32020,
  MISSION_CLOSED = -32021,
  TOO_LITTLE_ENERGY = -32022,
  NO_OPEN_RUN = -32023,
  NO_SUCH_PLACE = -32024,
  CHANNEL_CLOSED = -32025,
  NO_SUCH_LINE = -32026,
  NO_SUCH_USER = -32027,
  NO_SUCH_ITEM = -29989,
  WAREHOUSE_FULL = -29972,
  TOO_LITTLE_CASH = -29971,
  TOO_LITTLE_BREM = -29970,
  FELLOWS_FULL = -29170,
};

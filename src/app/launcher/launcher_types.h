#pragma once

// Where a pass of the launcher stands. It goes CHECK_VERSION, GET_LIST, CHECK_SPACE, PATCH_PACK, PATCH_FILE, READY.
enum class kv_EProgressLauncher {
  ERROR = -1,  // too little space
  NIL,
  IDLE,
  CHECK_VERSION,
  GET_LIST,
  PATCH_PACK,
  CHECK_SPACE,
  PATCH_FILE,
  READY,
  FULL_FILE_CHECK,  // nothing leads to these three
  EXPANSION_FILE_CHECK,
  EXPANSION_FILE_DOWNLOAD
};

// What the error popup shows. A file that cannot be written gives the system's number, which is above 0.
struct kv_EErrorCode {
  enum : int {
    NO_ERROR = 0,
    ERROR = -1,
    IO_ERROR = -2,  // of a download, until it is known whose it was
    ERROR_VERSION_FILE = -3,
    ERROR_PACK_LIST = -4,
    ERROR_FILE_LIST = -5,
    ERROR_PACK_FILE = -6,
    ERROR_FILE = -7,
    STORAGE_FULL = 3004
  };
};

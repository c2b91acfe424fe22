#pragma once

#include "data/enums/screen_types.h"
#include "data/record.h"

// Texts by number: tips while something loads, the server's error codes, ready-made phrases of the chat.

struct kv_LoadingTipInfoType {
  int m_cidKey = 0;
  MissionCID m_cidTargetMissionCID;  // None: a tip for every place
  int m_nText_TID = 0;
};

// By the error code, which is negative. A code without a row is left to whoever got it.
struct kv_ErrorMessageInfoType {
  int m_cidKey = 0;
  int m_nTitle_TID = 0, m_nError_TID = 0;
  ErrorMessageOutputType m_eOutput_Type = ErrorMessageOutputType::ErrorPopup;
};

struct kv_InstantChattingInfoType {
  int m_cidKey = 0;
  int m_nTID = 0;
  InstantChattingType m_eState;  // where it is offered; a word that is none offers it everywhere
};

namespace kv_DataFactory {

const kv_Table<kv_LoadingTipInfoType>& LoadingTip();
const kv_Table<kv_InstantChattingInfoType>& InstantChattingInfo();
const kv_Table<kv_ErrorMessageInfoType>& ErrorMessgeInfo();

}  // namespace kv_DataFactory

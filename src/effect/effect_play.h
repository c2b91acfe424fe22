#pragma once

#include "objects/call.h"

class kv_ColorMatrix;
class kv_Matrix3D;

// How an effect file plays: kv_EffectMgr::INST->PlayFromKey(owner, key, depth, {.matrix = &place, .repeat = true}).
struct kv_EffectPlay {
  const kv_Matrix3D* matrix = nullptr;  // both are copied
  const kv_ColorMatrix* color = nullptr;
  bool attachParts = false, repeat = false;
  double timeScale = 1;  // held to 0.1 to 5
  kv_Call<> leaving = nullptr;
};

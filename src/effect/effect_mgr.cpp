#include "effect/effect_mgr.h"

#include "base/event_helper.h"

namespace {

int refuseOnOwner(kv_Call<> leaving) {
  qd_EventHelper::DispatchEvent(0, std::move(leaving));
  return kv_EffectMgr::REFUSED;
}

int refuseOnScreen(const kv_Call<>& leaving) {
  leaving();
  return kv_EffectMgr::REFUSED;
}

}  // namespace

std::uint32_t kv_EffectMgr::NextOwnerKey() {
  static std::uint32_t last = 128;
  return last = (last + 1) % 0xFFFFFFFF;
}

int kv_EffectMgr::PlayFromPath(kv_EffectOwner*, std::string_view, int, const kv_Matrix3D*, const kv_ColorMatrix*, bool,
                               bool, double, kv_Call<> leaving) {
  return refuseOnOwner(std::move(leaving));
}

int kv_EffectMgr::PlayFromKey(kv_EffectOwner*, int, int, const kv_Matrix3D*, const kv_ColorMatrix*, bool, bool, double,
                              kv_Call<> leaving) {
  return refuseOnOwner(std::move(leaving));
}

int kv_EffectMgr::PlayProgramable(kv_EffectOwner*, int, bool, kv_Call<double>, kv_Call<kv_IRenderer&, kv_EffectArgs&>,
                                  int) {
  return REFUSED;
}

int kv_EffectMgr::PlayScreenFromPath(std::string_view, int, int, const kv_Matrix3D*, const kv_ColorMatrix*, bool,
                                     kv_Call<> leaving) {
  return refuseOnScreen(leaving);
}

int kv_EffectMgr::PlayScreenFromKey(int, int, int, const kv_Matrix3D*, const kv_ColorMatrix*, bool, bool,
                                    kv_Call<> leaving) {
  return refuseOnScreen(leaving);
}

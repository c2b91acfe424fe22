#include "game/story/guides/guide_commands.h"

#include "game/story/guides/information_cmd.h"

namespace {

// One that is still to be built: a step goes on without it.
class MissingCmd final : public kv_InformationCmdBase {
 public:
  MissingCmd(int eType, kv_EventDispatcher* guideEvents) : kv_InformationCmdBase(guideEvents), m_type(eType) {}
  int CmdType() const override { return m_type; }
  bool Begin() override { return false; }

 private:
  const int m_type;
};

}  // namespace

kv_Ref<kv_InformationCmdBase> kv_MakeInformationCmd(int eType, kv_EventDispatcher& guideEvents) {
  switch (eType) {
    // case kv_EInformationCmdType::ARROW:
    //   return kv_Make<kv_InformationCmd_Arrow>(&guideEvents);
    default:
      return kv_Make<MissingCmd>(eType, &guideEvents);
  }
}

/*
 * Translates the condition and function ids of the act tables into small objects that decide what
 * is said. A caller shows a function the whole branch, then sets each act's index and calls Apply,
 * which for the random kind only compares that index with the one drawn at the start.
 */
#include "world/actors/act_func_factory.h"

#include "base/maths/math_helper.h"
#include "data/tables/characters/act_tables.h"

namespace {

struct Always final : kv_IActCondition {
  bool Apply() override { return true; }
};

struct EveryAct final : kv_IActFunction {
  bool Apply() override { return true; }
};

// A row of cells has places for more acts than it uses.
bool saysSomething(const kv_ActType& act) {
  return std::ranges::any_of(act.m_vecActResource, [](const auto& voice) { return !voice.m_Value.empty(); }) ||
         std::ranges::any_of(act.m_vecActBubbleResource, [](const auto& bubble) { return bubble.m_nTextID != 0; });
}

class OneActAtRandom final : public kv_IActFunction {
 public:
  void SetRootDataParam(int, const kv_ActConditionType& branch) override {
    std::vector<int, kv_Blocks::Allocator<int>> choices;
    // Positions in the whole branch are kept, not in the filtered list, because Apply compares
    // them with the caller's index.
    for (std::size_t i = 0; i < branch.m_vecAct.size(); ++i)
      if (saysSomething(branch.m_vecAct[i])) choices.push_back(int(i));
    // m_drawn stays -1 here, which matches no act, as indexes start at 0.
    if (choices.empty()) return;
    // The remainder keeps the index in range even if the draw gives the upper bound: with 3
    // choices, 3 wraps to 0.
    m_drawn = choices[kv_ToUint(qd_MathHelper::RandomRangeNumber(0, double(choices.size()))) % choices.size()];
  }
  void SetChildDataParam(int, int index) override { m_index = index; }
  bool Apply() override { return m_index == m_drawn; }

 private:
  int m_drawn = -1, m_index = 0;
};

}  // namespace

std::unique_ptr<kv_IActCondition> kv_ActFuncFactory::makeCondition(int conditionCid) {
  // The id is matched through its key in the table, so no number is fixed here.
  if (kv_KeyTable(ActConditionFuncCID::KIND).FindStr(conditionCid) == "always") return std::make_unique<Always>();
  return nullptr;
}

std::unique_ptr<kv_IActFunction> kv_ActFuncFactory::makeFunction(int actFunctionType) {
  switch (actFunctionType) {
    case ActFunctionType::All:
      return std::make_unique<EveryAct>();
    case ActFunctionType::OneAtRandom:
      return std::make_unique<OneActAtRandom>();
    default:
      return nullptr;
  }
}

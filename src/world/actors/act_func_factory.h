#pragma once

#include <memory>
#include <string_view>

#include "objects/blocks.h"

struct kv_ActConditionType;

// Whether the conditional part of a situation is said at all.
class kv_IActCondition : public kv_Blocks::Pooled {
 public:
  virtual ~kv_IActCondition() = default;
  virtual void SetDataParam(std::string_view /*value1*/, std::string_view /*value2*/) {}  // from the table
  virtual void SetParam(std::string_view /*param1*/, std::string_view /*param2*/) {}      // from the game
  virtual bool Apply() = 0;
};

// Which of its acts are said: it is told of the whole, then asked for each act in turn.
class kv_IActFunction : public kv_Blocks::Pooled {
 public:
  virtual ~kv_IActFunction() = default;
  virtual void SetRootDataParam(int /*value*/, const kv_ActConditionType& /*branch*/) {}
  virtual void SetChildDataParam(int /*value*/, int /*index*/) {}
  virtual void SetParam(int /*param*/) {}
  virtual bool Apply() = 0;
};

// A fresh one for each evaluation, or null for what it does not know.
namespace kv_ActFuncFactory {

std::unique_ptr<kv_IActCondition> makeCondition(int conditionCid);  // the key "always" holds
std::unique_ptr<kv_IActFunction> makeFunction(int actFunctionType);

}  // namespace kv_ActFuncFactory

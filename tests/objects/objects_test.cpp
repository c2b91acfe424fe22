/*
 * Checks when counted objects die, when weak references and owned calls stop working, and how
 * result codes are sorted.
 */
#include <gtest/gtest.h>

#include "objects/call.h"
#include "objects/result.h"

namespace {

struct Thing : kv_IBase {
  explicit Thing(int* alive) : alive(alive) { ++*alive; }
  ~Thing() override { --*alive; }
  int* alive;
};

TEST(Objects, DisposedObjectStaysWhileHeldButIsNotFound) {
  int alive = 0;
  kv_Ref<Thing> held = kv_Make<Thing>(&alive);
  const kv_Weak<Thing> seen = held.get();
  EXPECT_EQ(seen.lock(), held);
  // Disposal already hides the object from weak references, but its destructor waits for the last
  // strong one, so alive stays 1 here.
  held->dispose();
  EXPECT_FALSE(seen.lock());
  EXPECT_EQ(held->VitalTag(), kv_VitalType::DELETE);
  EXPECT_EQ(alive, 1);
  held = nullptr;
  EXPECT_EQ(alive, 0);
  EXPECT_FALSE(seen.lock());
  EXPECT_THROW(*held, std::logic_error);
}

TEST(Objects, CallDoesNothingOnceItsOwnerIsGone) {
  int alive = 0, calls = 0;
  auto owner = kv_Make<Thing>(&alive);
  kv_Call<int> call{owner.get(), [&](int by) { calls += by; }};
  call(2);
  owner = nullptr;
  call(2);
  EXPECT_EQ(calls, 2);
}

TEST(Objects, CallStaysWholeWhileItReplacesItself) {
  kv_Call<> call;
  std::string text(100, 'x');
  // The lambda owns a copy of the 100 characters, while out refers to the test's own string.
  call = [&call, text, &out = text]() mutable {
    // This drops the running lambda, whose captured text is still used below: 100 characters and
    // "y" make 101.
    call = nullptr;
    text += "y";
    out = text;
  };
  call();
  EXPECT_EQ(text.size(), 101u);
  EXPECT_FALSE(call);
}

TEST(Objects, ResultWords) {
  // Zero belongs to none of the three groups, while one code may belong to two.
  EXPECT_FALSE(kv_ReturnCodeType::CONTINUE(0) || kv_ReturnCodeType::BREAK(0) || kv_ReturnCodeType::FAILED(0));
  EXPECT_TRUE(kv_ReturnCodeType::FAILED(kv_ReturnCodeType::E_FAILED_CONTINUE));
  EXPECT_TRUE(kv_ReturnCodeType::CONTINUE(kv_ReturnCodeType::E_FAILED_CONTINUE));
  EXPECT_FALSE(kv_ReturnCodeType::CONTINUE(kv_ReturnCodeType::S_OK_BREAK));
}

}  // namespace

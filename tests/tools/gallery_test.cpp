#include <gtest/gtest.h>

#include "gallery/stage.h"

namespace {

TEST(Gallery, EveryPageLooksTheSameAfterALostContextAndAChangeOfScene) {
  Stage stage;
  for (const PageRow& row : pages()) {
    if (!row.open) continue;
    const auto page = row.open();
    const Proof proof = prove(stage, *page);
    EXPECT_TRUE(proof.isSameAfterLoss) << row.name;
    EXPECT_TRUE(proof.isSameAfterChange) << row.name;
    EXPECT_GT(proof.drawingCalls, 0) << row.name;
  }
}

}  // namespace

/*
 * Loads one file of twelve bytes as a collision grid and as a movie, through the real factory and
 * a fresh folder. The grid offers its bytes through its instance, while the movie keeps them in
 * its core and makes no instance.
 */
#include <gtest/gtest.h>

#include "files/domain.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "resource/collision.h"
#include "resource/movie.h"
#include "resource/resource_factory.h"
#include "support/turns.h"

namespace {

TEST(PlainBytes, GridsAreReadAndMoviesOnlyKept) {
  const FreshFolder folder;
  kv_DOMAIN::SetFolders(folder.path() + "/", "");
  // The length of 12 is needed because the text starts with a zero byte, where a plain C string
  // would end.
  for (const char* name : {"/map.grid", "/movie.bin"})
    platform::writeFile(folder.path() + name, std::string("\0\1\2\3\xFF\0\0\0\0\0\0\7", 12));
  kv_ResourceKinds kinds{};
  kinds[kv_ResourceType::MAP_COLLISION] = kv_KindOf<kv_Resource_CoreCollision, kv_Resource_Collision>();
  kinds[kv_ResourceType::MOVIE] = kv_KindOf<kv_Resource_CoreMovie, kv_Resource_Movie>();
  kv_ResourceFactory::init(kinds, kv_ResourceFiles::CONTENT);

  const auto grid = kv_ResourceFactory::Create<kv_Resource_Collision>("map.grid", kv_ResourceType::MAP_COLLISION);
  const auto movie = kv_ResourceFactory::Create<kv_Resource_Movie>("movie.bin", kv_ResourceType::MOVIE);
  ASSERT_TRUE(turnsUntil([] { return kv_ResourceFactory::IsEmpty(); }));
  EXPECT_EQ(grid->Raws(), (std::vector<std::uint8_t>{0, 1, 2, 3, 255, 0, 0, 0, 0, 0, 0, 7}));
  EXPECT_EQ(static_cast<kv_Resource_CoreMovie*>(movie->core())->CoreMovieBytes().size(), 12u);
  EXPECT_FALSE(movie->CreateInst(0));

  // A grid can also be made without a file: 4 x 3 gives twelve zero bytes and is READY at once.
  const auto empty = kv_Make<kv_Resource_CoreCollision>(kv_Resource_Core::Args{});
  empty->CreateEmpty(4, 3);
  EXPECT_EQ(empty->RawData(), std::vector<std::uint8_t>(12));
  EXPECT_TRUE(empty->IsTag(kv_VitalType::READY));
  kv_ResourceFactory::disposeAll();
  // The test still holds the grid, but its bytes went with disposeAll().
  EXPECT_TRUE(grid->Raws().empty());
}

}  // namespace

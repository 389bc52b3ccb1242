/*
 * Runs the content check over the shipped game data and joins the problems it reports, so that a
 * failure shows them together.
 */
#include <gtest/gtest.h>

#include "simulation/data/ContentCheck.h"
#include "simulation/data/DataTypeClasses.h"

namespace Ostrels {
namespace {

TEST(ContentTests, ShippedContentHasNoProblem) {
    DataTypeClasses classes;
    ASSERT_TRUE(classes.Initialize());
    std::string problems;
    CheckContent(CONTENT_DIR "/gamedata.json",
                 [&](const ContentProblem& problem) { problems += problem.ToString() + "\n"; });
    EXPECT_EQ(problems, "");
}

}  // namespace
}  // namespace Ostrels

#include "apps/gallery/GalleryPages.h"
#include "engine/world/Authoring.h"
#include "tests/engine/ui/UiFixture.h"

namespace Engine {
namespace {

class ContentTest : public UiFixture {
protected:
    ContentTest() : UiFixture({CONTENT_DIR, CONTENT_DIR "/../apps/gallery/content"}) {
        Gallery::AddGalleryClasses(world.Classes());
    }
};

TEST_F(ContentTest, EveryTemplateOpensWithoutComplaint) {
    const ContentReport report = CheckContent(world);
    EXPECT_GT(report.TemplateCount, 20u);
    for (const std::string& problem : report.Problems) ADD_FAILURE() << problem;
}

}  // namespace
}  // namespace Engine

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/drawing/Look.h"
#include "engine/drawing/SpriteAtlas.h"

namespace Engine {
namespace {
namespace fs = std::filesystem;

class Pictures : public testing::Test {
protected:
    void SetUp() override {
        Folder = fs::temp_directory_path() / ("pictures" + std::to_string(getpid()));
        fs::create_directories(Folder / "icons");
    }
    void TearDown() override { fs::remove_all(Folder); }
    void Write(const std::string& name, std::string_view text) { std::ofstream(Folder / name) << text; }
    fs::path Folder;
};

TEST_F(Pictures, PngKeepsColoursAndRefusesBrokenFiles) {
    Bitmap bitmap(2, 1);
    const uint8_t halfRed[] = {128, 0, 0, 128}, blue[] = {0, 0, 255, 255};
    std::memcpy(bitmap.Pixel(0, 0), halfRed, 4);
    std::memcpy(bitmap.Pixel(1, 0), blue, 4);
    const std::string path = Folder / "a.png";
    std::string error;
    ASSERT_TRUE(bitmap.TryWritePng(path, error)) << error;
    Bitmap read;
    ASSERT_TRUE(Bitmap::TryReadPng(path, read, error)) << error;
    EXPECT_EQ(read.ColorAt(0, 0), Color(1, 0, 0, 128 / 255.f));
    EXPECT_EQ(read.ColorAt(1, 0), Color(0, 0, 1));

    fs::resize_file(path, fs::file_size(path) / 2);
    EXPECT_FALSE(Bitmap::TryReadPng(path, read, error));
    EXPECT_NE(error.find("a.png"), error.npos);
    EXPECT_FALSE(bitmap.TryWritePng(Folder / "no/such/folder.png", error));
}

TEST_F(Pictures, AtlasDrawsVectorsAtTheDensityOfTheScreen) {
    Write("icons/dot.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30">
        <rect width="40" height="30" fill="#ff0000"/><rect id="slice" x="5" y="4" width="20" height="10" fill="#00ff00"/></svg>)");
    Write("broken.svg", "<svg");
    Write("notes.txt", "not a picture");
    const SpriteAtlas atlas = SpriteAtlas::LoadFolder(Folder, 3);
    EXPECT_EQ(atlas.Names(), std::vector<std::string>{"icons/dot"});
    ASSERT_EQ(atlas.Errors().size(), 1u);
    EXPECT_NE(atlas.Errors()[0].find("broken.svg"), std::string::npos);

    const SpriteRef dot = atlas.Find("icons/dot");
    ASSERT_TRUE(dot);
    EXPECT_EQ(dot->Size, glm::vec2(40, 30));
    EXPECT_EQ(dot->Edges, (Border{5, 16, 15, 4}));
    const glm::vec2 page(dot->Source->Width(), dot->Source->Height()),
        size = (dot->UvBottomRight - dot->UvTopLeft) * page;
    EXPECT_NEAR(size.x, 120, 0.01);
    EXPECT_NEAR(size.y, 90, 0.01);
    const glm::ivec2 inSlice(dot->UvTopLeft * page + glm::vec2(30, 30));
    EXPECT_EQ(dot->Source->Pixels().ColorAt(inSlice.x, inSlice.y), Color(1, 0, 0)) << "the slice mark must not show";
}

TEST(GamePictures, AllCanBeDrawn) {
    const SpriteAtlas atlas = SpriteAtlas::LoadFolder(CONTENT_DIR "/sprites");
    EXPECT_EQ(atlas.Errors(), std::vector<std::string>());
    EXPECT_GT(atlas.Names().size(), 80u);
    EXPECT_FALSE(atlas.Find("ui/panel")->Edges == Border{});
}

TEST(Look, ColoursReadAndWrite) {
    Color color;
    for (const auto& [text, expected] : {std::pair{"#FF8000", Color::Hex(0xFF8000)},
                                         {"#f80", Color::Hex(0xFF8800)},
                                         {"#FF800080", Color::Hex(0xFF8000, 128 / 255.f)}}) {
        ASSERT_TRUE(Color::TryParse(text, color)) << text;
        EXPECT_EQ(color, expected) << text;
    }
    for (const char* wrong : {"", "#", "FF8000", "#FF80", "#GG0000", "#FF8000 ", "#-12345"})
        EXPECT_FALSE(Color::TryParse(wrong, color)) << wrong;
    EXPECT_EQ(Color::Hex(0xFF8000).ToHex(), "#FF8000");
    EXPECT_TRUE(Palette::TryFind("Primary", color));
    EXPECT_FALSE(Palette::TryFind("Mauve", color));
}

}  // namespace
}  // namespace Engine

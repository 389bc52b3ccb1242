/*
 * Checks the way of a picture from a file to the pixels of a texture page: reading and writing PNG
 * files, finding SVG files by name, drawing them at a chosen density, dropping unused pages and
 * keeping finished drawings on disk. The fixture gives each test a folder of its own, which the
 * test fills before a library is pointed at it. A library collects only names at first and draws
 * when a picture is asked for, so errors and pages appear late. At the end the game's own sprites
 * and the reading of colours get their turn.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/drawing/Look.h"
#include "engine/drawing/SpriteLibrary.h"
#include "tests/Waiting.h"

namespace Engine {
namespace {
namespace fs = std::filesystem;

// The process id in the folder's name keeps test programs that run at the same time apart.
// TearDown removes everything, so nothing carries over from one test to the next.
class Pictures : public testing::Test {
protected:
    void SetUp() override {
        Folder = fs::temp_directory_path() / ("pictures" + std::to_string(getpid()));
        fs::create_directories(Folder / "icons");
    }
    void TearDown() override { fs::remove_all(Folder); }
    // The stream closes at the end of the statement, so the file is complete on return. Its folder
    // must exist already, or nothing is written.
    void Write(const std::string& name, std::string_view text) { std::ofstream(Folder / name) << text; }
    fs::path Folder;
};

TEST_F(Pictures, PngKeepsColoursAndRefusesBrokenFiles) {
    Bitmap bitmap(2, 1);
    // Bitmaps hold colours already multiplied by their alpha: half transparent red is 128, 0, 0,
    // 128. ColorAt divides again and gives a full red with alpha 128 / 255.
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

    // Half a file still begins like a PNG, so the reader has to notice the missing rest.
    fs::resize_file(path, fs::file_size(path) / 2);
    EXPECT_FALSE(Bitmap::TryReadPng(path, read, error));
    EXPECT_NE(error.find("a.png"), error.npos);
    EXPECT_FALSE(bitmap.TryWritePng(Folder / "no/such/folder.png", error));
}

// The rectangle called "slice" isn't part of the picture but marks its stretchable middle. It
// leaves 5 on the left, 30 - 14 = 16 below, 40 - 25 = 15 on the right and 4 above, in the order
// that Border takes them.
constexpr const char* RedDot = R"(<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30">
    <rect width="40" height="30" fill="#ff0000"/><rect id="slice" x="5" y="4" width="20" height="10" fill="#00ff00"/></svg>)";

// The sprite is only an area of a larger page, so the mean of its two texture corners is scaled by
// the size of the page to find the pixel.
Color MiddleOf(const SpriteRef& sprite) {
    const glm::vec2 page(sprite->Source->Width(), sprite->Source->Height());
    const glm::ivec2 middle((sprite->UvTopLeft + sprite->UvBottomRight) / 2.0f * page);
    return sprite->Source->Pixels().ColorAt(middle.x, middle.y);
}

TEST_F(Pictures, ArePictureFilesDrawnAtTheDensityOfTheScreen) {
    Write("icons/dot.svg", RedDot);
    Write("broken.svg", "<svg");
    Write("notes.txt", "not a picture");
    SpriteLibrary library;
    std::vector<std::string> errors;
    library.OnError = [&](const std::string& reason) { errors.push_back(reason); };
    library.SetDensity(3);
    library.AddFolder(Folder);
    // Names are paths within the folder without their ending, and the text file is left out. The
    // broken picture is listed, as no file has been opened yet.
    EXPECT_EQ(library.Names(), (std::vector<std::string>{"broken", "icons/dot"}));
    EXPECT_EQ(errors.size() + library.PageCount(), 0u) << "names are enough at first";
    EXPECT_EQ(library.Find("broken"), nullptr);
    // The second search must remember the failure and not report it again.
    EXPECT_EQ(library.Find("broken"), nullptr);
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_NE(errors[0].find("broken.svg"), std::string::npos);

    const SpriteRef dot = library.Find("icons/dot");
    ASSERT_TRUE(dot);
    // The size stays in the units of the file, while the area on the page grows with the density:
    // 40 * 3 = 120 by 30 * 3 = 90 pixels.
    EXPECT_EQ(dot->Size, glm::vec2(40, 30));
    EXPECT_EQ(dot->Edges, (Border{5, 16, 15, 4}));
    const glm::vec2 size =
        (dot->UvBottomRight - dot->UvTopLeft) * glm::vec2(dot->Source->Width(), dot->Source->Height());
    EXPECT_NEAR(size.x, 120, 0.01);
    EXPECT_NEAR(size.y, 90, 0.01);
    EXPECT_EQ(MiddleOf(dot), Color(1, 0, 0)) << "the slice mark must not show";
}

TEST_F(Pictures, AreReadInTheBackgroundAndGoWhenNobodyWantsThem) {
    SpriteLibrary library;
    for (int i = 0; i < 40; i++) Write("icons/" + std::to_string(i) + ".svg", RedDot);
    Write("icons/broken.svg", "<svg");
    // Each picture becomes 400 by 300 pixels, so forty of them need more than one page.
    library.SetDensity(10);
    library.AddFolder(Folder);
    const auto isReady = [&] {
        library.Advance();
        bool isReady = true;
        // Uses &= and not &&, so that Prepare is called for each name in each round and not just
        // up to the first that isn't ready. The broken picture has to count as ready at some
        // point, or the wait would never succeed.
        for (const std::string& name : library.Names()) isReady &= library.Prepare(name);
        return isReady;
    };
    // The first round must come back before the pictures are done, which shows that Prepare
    // doesn't wait for them.
    EXPECT_FALSE(isReady());
    ASSERT_TRUE(WaitUntil(isReady));
    const size_t pages = library.PageCount();
    EXPECT_GT(pages, 1u);
    // Holding this reference is what saves its page from the second release below.
    const SpriteRef kept = library.Find("icons/3");
    library.ReleaseUnused();
    EXPECT_EQ(library.PageCount(), pages) << "somebody may be about to use them";
    library.ReleaseUnused();
    EXPECT_EQ(library.PageCount(), 1u);
    EXPECT_EQ(library.Find("icons/3"), kept);
    // A picture whose page is gone must be drawn again on demand.
    EXPECT_EQ(MiddleOf(library.Find("icons/39")), Color(1, 0, 0));
}

TEST_F(Pictures, AreDrawnOnceForAllRuns) {
    // Each call makes a new library, like a new run of the game, so only the folder of finished
    // drawings lasts from one call to the next.
    const auto color = [&] {
        SpriteLibrary library;
        library.KeepDrawnIn(Folder / "drawn");
        library.AddFolder(Folder / "icons");
        const SpriteRef dot = library.Find("dot");
        EXPECT_EQ(dot->Edges, (Border{5, 16, 15, 4}));
        return MiddleOf(dot);
    };
    const auto paint = [&](const char* fill) {
        std::string text = RedDot;
        Write("icons/dot.svg", text.replace(text.find("#ff0000"), 7, fill));
    };
    paint("#ff0000");
    const fs::file_time_type time = fs::last_write_time(Folder / "icons/dot.svg");
    EXPECT_EQ(color(), Color(1, 0, 0));
    paint("#0000ff");
    // The new colour is as long as the old one, so with the time set back the file looks unchanged
    // from outside. Red is expected, because it shows that the kept drawing was used.
    fs::last_write_time(Folder / "icons/dot.svg", time);
    EXPECT_EQ(color(), Color(1, 0, 0)) << "it was drawn again";
    fs::last_write_time(Folder / "icons/dot.svg", time + std::chrono::seconds(1));
    EXPECT_EQ(color(), Color(0, 0, 1));
    // With every kept drawing cut in half, the library has to fall back on the SVG file.
    for (const auto& drawn : fs::directory_iterator(Folder / "drawn")) fs::resize_file(drawn, drawn.file_size() / 2);
    EXPECT_EQ(color(), Color(0, 0, 1)) << "a damaged file is no picture";
}

TEST(GamePictures, AllCanBeDrawn) {
    SpriteLibrary library;
    library.OnError = [](const std::string& reason) { ADD_FAILURE() << reason; };
    library.AddFolder(CONTENT_DIR "/sprites");
    EXPECT_GT(library.Names().size(), 80u);
    for (const std::string& name : library.Names()) EXPECT_TRUE(library.Find(name));
    EXPECT_FALSE(library.Find("ui/panel")->Edges == Border{});
}

TEST(Look, ColoursReadAndWrite) {
    Color color;
    // In the short form each digit counts twice, so f80 means FF8800. With eight digits the last
    // two are the alpha.
    for (const auto& [text, expected] : {std::pair{"#FF8000", Color::Hex(0xFF8000)},
                                         {"#f80", Color::Hex(0xFF8800)},
                                         {"#FF800080", Color::Hex(0xFF8000, 128 / 255.f)}}) {
        ASSERT_TRUE(Color::TryParse(text, color)) << text;
        EXPECT_EQ(color, expected) << text;
    }
    // The last two have the right length or a number in them, but a parser that skips spaces or
    // takes a sign would wrongly accept them.
    for (const char* wrong : {"", "#", "FF8000", "#FF80", "#GG0000", "#FF8000 ", "#-12345"})
        EXPECT_FALSE(Color::TryParse(wrong, color)) << wrong;
    EXPECT_EQ(Color::Hex(0xFF8000).ToHex(), "#FF8000");
    EXPECT_TRUE(Palette::TryFind("Primary", color));
    EXPECT_FALSE(Palette::TryFind("Mauve", color));
}

}  // namespace
}  // namespace Engine

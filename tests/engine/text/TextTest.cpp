/*
 * Checks how text is counted, folded for searching, sorted, parsed for tags and laid out. The
 * layout tests share one set of fonts and go through one helper that builds a finished layout from
 * text, style and box. Most expectations are relations, such as a caret lying left of another or a
 * width being half of another, so that they do not hang on the exact shapes of the letters.
 * Positions count characters as a reader sees them, not bytes, and y grows upwards.
 */
#include <gtest/gtest.h>

#include "engine/text/Characters.h"
#include "engine/text/Collation.h"
#include "engine/text/FontLibrary.h"
#include "engine/text/RichText.h"
#include "engine/text/TextLayout.h"

namespace Engine {
namespace {

// The fonts are built on the first call and then kept for the rest of the run, so the tests do not
// load them again for each layout.
const Fonts& GameFonts() {
    static const Fonts fonts;
    return fonts;
}

// The default box is far larger than the short texts laid out with it, so lines end only at line
// breaks unless a test passes a box of its own.
TextLayout Lay(std::string_view text, const TextStyle& style = {}, glm::vec2 box = {10000, 10000}) {
    TextLayout layout(GameFonts());
    layout.Set(text, style, box);
    return layout;
}

TEST(Characters, CountAsAReaderDoes) {
    struct Case {
        std::string_view Text;
        size_t Count;
        std::string_view FirstTwo;
    };
    // A letter with a combining accent, a family joined from several emoji and a flag made of two
    // code points each count as one, while broken bytes count one apiece. The last literal is
    // split in two because "a" is a hex digit and would otherwise be read as part of the escape
    // before it.
    for (const Case& c :
         {Case{"", 0, ""}, Case{"abc", 3, "ab"}, Case{"żółw", 4, "żó"}, Case{"e\u0301tat", 4, "e\u0301t"},
          Case{"👩‍👩‍👧🇧🇷!", 3, "👩‍👩‍👧🇧🇷"}, Case{"日本語", 3, "日本"},
          Case{"\xFF\xFE"
               "a",
               3, "\xFF\xFE"}}) {
        EXPECT_EQ(Characters::Count(c.Text), c.Count) << c.Text;
        EXPECT_EQ(Characters::First(c.Text, 2), c.FirstTwo) << c.Text;
    }
}

TEST(Characters, AreFoundHoweverTheyAreTyped) {
    // Name and typed text must go through the same folding. It drops case and accents, turns "ß"
    // into "ss" and the hyphen into a space, and treats composed and decomposed letters alike.
    // Spaces still count, so "gross e" does not match "grosse".
    const std::string name = Characters::ForSearch("Große Żółw-Mütze");
    for (const char* const typed : {"GROSSE ", "große zo", " mutze", "MÜTZE", "u\u0308tz"})
        EXPECT_NE(name.find(Characters::ForSearch(typed)), std::string::npos) << typed;
    EXPECT_EQ(name.find(Characters::ForSearch("gross e")), std::string::npos);
}

TEST(Collation, FollowsTheLanguage) {
    struct Case {
        const char *Locale, *First, *Second;
    };
    // The same two words swap places between German and Swedish, because Swedish puts "Ä" after
    // "Z". An unknown language must still give a sensible order with "a" before "B", which plain
    // byte order would not.
    for (const Case& c : {Case{"en", "apple", "Zebra"}, Case{"de", "Ärger", "Zorn"}, Case{"sv", "Zorn", "Ärger"},
                          Case{"es", "nz", "ñandú"}, Case{"no-such-language", "a", "B"}}) {
        const Collation collation(c.Locale);
        EXPECT_LT(collation.Compare(c.First, c.Second), 0) << c.Locale << " " << c.First;
        EXPECT_GT(collation.Compare(c.Second, c.First), 0) << c.Locale;
        EXPECT_EQ(collation.Compare(c.First, c.First), 0);
    }
}

TEST(RichText, TagsVanishAndOtherBracketsStay) {
    // A tag vanishes only if it is known and its value is valid. Colours by name, sizes of zero or
    // below and a closing tag with nothing to close stay as text. Tags closed in the wrong order
    // or not at all are accepted.
    for (const auto& [rich, plain] : {
             std::pair{"<color=#FF0000>a<b>b</b></color>c", "abc"},
             {"<size=50%>x</size> <size=20>y</size> <i>z</i>", "x y z"},
             {"<link=\"shop\">here</link>", "here"},
             {"<b><i>crossed</b></i>", "crossed"},
             {"never <b>closed", "never closed"},
             {"3 < 4 > 2", "3 < 4 > 2"},
             {"<unknown>a</unknown></b>", "<unknown>a</unknown></b>"},
             {"<color=red>a", "<color=red>a"},
             {"<size=0%>a<size=-5>", "<size=0%>a<size=-5>"},
             {"a <", "a <"},
             {"<<b>x</b>>", "<x>"},
         })
        EXPECT_EQ(RichText::Parse(rich).Plain, plain);
    // With tags switched off each sign is a character: 3 for the opening tag, 1 for the letter and
    // 4 for the closing tag.
    EXPECT_EQ(Lay("<b>a</b>", {.IsRich = false}).CharacterCount(), 8u);
}

TEST(TextLayout, EveryLanguageHasItsLetters) {
    for (const char* text :
         {"Fight!", "Zażółć gęślą jaźń", "Привет", "Γειά σου", "Tiếng Việt", "日本語の文章", "简体中文", "한국어",
          "مرحبا", "שלום", "हिन्दी", "ภาษาไทย", "தமிழ்", "বাংলা", "ქართული", "հայերեն", "አማርኛ", "🔥", "→★½"}) {
        for (const bool isBold : {false, true}) {
            Fonts::Library& library = GameFonts().Internals();
            const std::u32string points = [&] {
                std::u32string converted;
                const std::string_view bytes(text);
                // U8_NEXT itself moves i past the bytes of one code point, so the loop has no step
                // of its own.
                for (size_t i = 0; i < bytes.size();) {
                    UChar32 point;
                    U8_NEXT(bytes.data(), i, bytes.size(), point);
                    converted += char32_t(point);
                }
                return converted;
            }();
            for (const char32_t point : points) {
                UErrorCode status = U_ZERO_ERROR;
                // Asks for a face point by point, with the script of that point, so the check
                // covers the choice of a fallback font as well as the body font. It must hold for
                // both weights.
                const FontFace* face = library.FaceFor({uint32_t(point)}, uscript_getScript(UChar32(point), &status),
                                                       library.Family("Body", isBold), isBold);
                ASSERT_TRUE(face);
                EXPECT_TRUE(face->Has(point)) << text << " U+" << std::hex << uint32_t(point);
            }
        }
    }
}

TEST(TextLayout, WrapsAtWordsAndBreaksOnlyWordsTooLong) {
    // One unit more than the first three words need: they fit despite rounding, and the fourth
    // does not.
    const float width = Lay("the quick brown").TextSize().x + 1;
    const TextLayout wrapped = Lay("the quick brown fox jumps", {}, {width, 1000});
    EXPECT_EQ(wrapped.LineCount(), 2u);
    // "the quick brown" has 15 characters, so caret 15 stands at the end of the first line, before
    // the space, and caret 16 in front of "fox" on the second.
    EXPECT_GT(wrapped.CaretAt(15).X, wrapped.CaretAt(16).X) << "\"fox\" starts the second line";
    EXPECT_GT(wrapped.CaretAt(15).Y, wrapped.CaretAt(16).Y);

    // One word wider than the box has no place to wrap, so it is broken inside, and its pieces
    // must keep to the width.
    const TextLayout broken = Lay("Donaudampfschifffahrtsgesellschaft", {}, {width, 1000});
    EXPECT_GT(broken.LineCount(), 1u);
    EXPECT_LE(broken.TextSize().x, width);
    // "\r\n" is a single break, and the break at the end opens one more, empty line: "a", "b", "c"
    // and "". Empty text still has one line, which gives the caret a place.
    EXPECT_EQ(Lay("a\nb\r\nc\n").LineCount(), 4u);
    EXPECT_EQ(Lay("").LineCount(), 1u);
    // At least one character goes on each line even without room, or the breaking would never come
    // to an end.
    EXPECT_EQ(Lay("ab", {}, {0, 0}).LineCount(), 2u) << "no room at all still ends";
    EXPECT_EQ(Lay("one two three", {.Wrap = false}, {10, 1000}).LineCount(), 1u);
}

TEST(TextLayout, LongTranslationsFitTheirBox) {
    constexpr std::string_view text = "Einstellungen zurücksetzen und neu starten";
    const glm::vec2 box(260, 40);
    const TextLayout cut = Lay(text, {.Wrap = false, .Overflow = TextOverflow::Ellipsis}, box);
    EXPECT_TRUE(cut.IsCut());
    EXPECT_LE(cut.TextSize().x, box.x);
    // The lower bound of 0.8 * 260 = 208 guards against cutting off far more than needed.
    EXPECT_GT(cut.TextSize().x, box.x * 0.8f);

    const TextLayout shrunk = Lay(text, {.MinSize = 8, .Wrap = false, .Overflow = TextOverflow::Shrink}, box);
    EXPECT_FALSE(shrunk.IsCut());
    EXPECT_LE(shrunk.TextSize().x, box.x + 0.5f);
    EXPECT_LT(shrunk.UsedSize(), TypeScale::Body);

    // The smallest size allowed is still too large for this text. Shrinking stops at 25 and the
    // rest is cut, so both remedies work together.
    const TextLayout smallest = Lay(text, {.MinSize = 25, .Wrap = false, .Overflow = TextOverflow::Shrink}, box);
    EXPECT_TRUE(smallest.IsCut());
    EXPECT_FLOAT_EQ(smallest.UsedSize(), 25);
    EXPECT_FALSE(Lay("OK", {.Overflow = TextOverflow::Ellipsis}, box).IsCut());
}

TEST(TextLayout, CaretsPointsAndSelectionsAgree) {
    for (const char* text : {"office fluff", "żółw 👩‍👩‍👧 x", "日本語", "two\nlines of text"}) {
        const TextLayout layout = Lay(text);
        // The layout must count exactly as Characters does, or positions could not be passed
        // between them.
        EXPECT_EQ(layout.CharacterCount(), Characters::Count(text));
        // Runs up to and including the count, as there is one more caret than characters. The
        // middle of each caret must lead back to its own index, also within "ffi", which a font
        // may draw as one shape, and on both sides of a line break.
        for (size_t i = 0; i <= layout.CharacterCount(); i++)
            EXPECT_EQ(layout.CharacterAt(layout.CaretAt(i).Center()), i) << text;
    }
    const TextLayout layout = Lay("abc\ndef");
    // From "b" to "d" the selection crosses the line break, so it takes one rectangle on each
    // line.
    EXPECT_EQ(layout.Selection(1, 5).size(), 2u);
    EXPECT_FLOAT_EQ(layout.Selection(1, 2)[0].X, layout.CaretAt(1).X);

    const TextLayout hebrew = Lay("שלום", {}, {500, 50});
    EXPECT_GT(hebrew.CaretAt(0).X, hebrew.CaretAt(4).X) << "reads from right to left";
    // Without an alignment being given, text that reads from right to left starts at the right
    // edge of its box, here 500.
    EXPECT_NEAR(hebrew.CaretAt(0).X, 500, 0.5f);
    const TextLayout mixed = Lay("ab שלום cd");
    EXPECT_LT(mixed.CaretAt(0).X, mixed.CaretAt(6).X);
    // Characters 3 to 6 are the Hebrew word, so within it a later caret lies further left, while
    // the word as a whole stays between "ab" and "cd".
    EXPECT_GT(mixed.CaretAt(3).X, mixed.CaretAt(6).X);
    EXPECT_LT(mixed.CaretAt(3).X, mixed.CaretAt(9).X);
}

TEST(TextLayout, LinksAreFoundWhereTheyShow) {
    // One id has quotes and one has none, and the first link runs through a bold tag but stays one
    // link. The narrow box makes the text wrap, so a link may cover several areas, and each of
    // them must answer with its id.
    const std::string text = "Read the <link=\"terms\">terms <b>of use</b></link> and <link=privacy>this</link>.";
    const TextLayout layout = Lay(text, {}, {200, 500});
    const auto links = layout.Links();
    ASSERT_EQ(links.size(), 2u);
    EXPECT_EQ(links[0].Id, "terms");
    EXPECT_EQ(links[1].Id, "privacy");
    for (const TextLayout::Link& link : links)
        for (const Rect& area : link.Areas) {
            ASSERT_TRUE(layout.LinkAt(area.Center()));
            EXPECT_EQ(*layout.LinkAt(area.Center()), link.Id);
        }
    EXPECT_FALSE(layout.LinkAt(layout.CaretAt(0).Center()));
    EXPECT_FALSE(layout.LinkAt({-50, -50}));
}

TEST(TextLayout, TypingShowsCharacterByCharacterWithoutMovingAnything) {
    const TextLayout layout = Lay("<color=#FF0000>ab</color> cd", {.Horizontal = HorizontalAlign::Center}, {300, 60});
    const auto draw = [&](size_t visible) {
        DrawList list;
        layout.Draw(list, {}, {0, 0}, {.Fill = Color(1, 1, 1), .VisibleCharacters = visible});
        return list;
    };
    // Asking for 100 characters where there are 5 simply shows the whole text.
    const DrawList all = draw(100), two = draw(2);
    EXPECT_EQ(draw(0).Vertices().size(), 0u);
    // Each drawn character takes 4 vertices: 2 * 4 = 8 for "ab" and 4 * 4 = 16 for the four
    // letters, the space adding none.
    EXPECT_EQ(two.Vertices().size(), 8u);
    EXPECT_EQ(all.Vertices().size(), 16u) << "a space has no picture";
    // The text is centred by its full width, not by what is visible so far, so the first letter
    // does not move while the rest appears.
    EXPECT_EQ(two.Vertices()[0].Position, all.Vertices()[0].Position);
    EXPECT_EQ(all.Vertices()[0].Color, (std::array<uint8_t, 4>{255, 0, 0, 255}));
    // Vertex 12 opens the fourth letter, "d", which lies outside the tag and takes the fill
    // colour.
    EXPECT_EQ(all.Vertices()[12].Color, (std::array<uint8_t, 4>{255, 255, 255, 255}));
}

TEST(TextLayout, SizesInTagsAreSharesOfTheTextsOwn) {
    const float whole = Lay("MMMM").TextSize().x;
    EXPECT_NEAR(Lay("<size=50%>MMMM</size>").TextSize().x, whole / 2, 0.1f);
    // The inner 50% does not multiply with the outer 200%, which would give the full width again.
    // Both are measured against the size of the style.
    EXPECT_NEAR(Lay("<size=200%><size=50%>MMMM</size></size>").TextSize().x, whole / 2, 0.1f);
    // 56 doubles the width, so the size of the style used here is 28.
    EXPECT_NEAR(Lay("<size=56>MMMM</size>").TextSize().x, whole * 2, 0.1f);
}

}  // namespace
}  // namespace Engine

/*
 * Splits, shortens and simplifies UTF-8 text with ICU. Boundaries does the splitting, and Count
 * and First read their answers from its list of byte positions. The two lettering functions go
 * through UTF-16 and back.
 */
#include "engine/text/Characters.h"

#include <unicode/normalizer2.h>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/utext.h>

#include <memory>

namespace Engine::Characters {
namespace {

struct Close {
    void operator()(UBreakIterator* breaks) const { ubrk_close(breaks); }
    void operator()(UText* text) const { utext_close(text); }
};

}  // namespace

std::vector<size_t> Boundaries(std::string_view text) {
    UErrorCode status = U_ZERO_ERROR;
    // Each thread keeps its own iterator, because an iterator holds a text and a position in it.
    thread_local const std::unique_ptr<UBreakIterator, Close> breaks(
        ubrk_open(UBRK_CHARACTER, "", nullptr, 0, &status));
    // Reading UTF-8 in place makes the iterator report byte positions, with no conversion needed.
    const std::unique_ptr<UText, Close> source(utext_openUTF8(nullptr, text.data(), int64_t(text.size()), &status));
    ubrk_setUText(breaks.get(), source.get(), &status);
    std::vector<size_t> boundaries{0};
    if (U_FAILURE(status)) {
        boundaries.push_back(text.size());
        return boundaries;
    }
    for (int32_t at = ubrk_next(breaks.get()); at != UBRK_DONE; at = ubrk_next(breaks.get()))
        boundaries.push_back(size_t(at));
    return boundaries;
}

size_t Count(std::string_view text) {
    // An e followed by a combining accent is 3 bytes with boundaries {0, 3}, which makes one
    // character.
    return Boundaries(text).size() - 1;
}

std::string_view First(std::string_view text, size_t count) {
    // A text never has more characters than bytes, so this spares the splitting.
    if (count >= text.size()) return text;
    const std::vector<size_t> boundaries = Boundaries(text);
    return text.substr(0, boundaries[std::min(count, boundaries.size() - 1)]);
}

std::string ForSearch(std::string_view text) {
    UErrorCode status = U_ZERO_ERROR;
    // Splits an accented letter into the letter and its marks, which the loop below then drops: "
    // É " ends as "e".
    const icu::Normalizer2* const apart = icu::Normalizer2::getNFKDInstance(status);
    icu::UnicodeString letters = icu::UnicodeString::fromUTF8({text.data(), int32_t(text.size())}).foldCase();
    if (U_SUCCESS(status)) letters = apart->normalize(letters, status);
    icu::UnicodeString plain;
    // Steps by whole code points, since some take two UTF-16 units.
    for (int32_t at = 0; at < letters.length(); at = letters.moveIndex32(at, 1)) {
        const UChar32 letter = letters.char32At(at);
        if (u_charType(letter) != U_NON_SPACING_MARK) plain.append(letter);
    }
    std::string found;
    plain.trim().toUTF8String(found);
    return found;
}

std::string ToLower(std::string_view text) {
    std::string lower;
    icu::UnicodeString::fromUTF8({text.data(), int32_t(text.size())}).toLower().toUTF8String(lower);
    return lower;
}

}  // namespace Engine::Characters

/*
 * Compares names through an ICU collator chosen by language tag, with ICU's root order as the
 * second choice and plain byte order as the last.
 */
#include "engine/text/Collation.h"

#include <unicode/coll.h>

namespace Engine {

struct Collation::Rules {
    std::unique_ptr<icu::Collator> Collator;
};

Collation::Collation(const std::string& locale) : _rules(std::make_unique<Rules>()) {
    UErrorCode status = U_ZERO_ERROR;
    _rules->Collator.reset(icu::Collator::createInstance(icu::Locale::forLanguageTag(locale, status), status));
    if (U_SUCCESS(status)) return;
    // ICU calls do nothing when handed a failed status, so it must be cleared before the second
    // try.
    status = U_ZERO_ERROR;
    _rules->Collator.reset(icu::Collator::createInstance(icu::Locale::getRoot(), status));
}

// These stand here because Rules is complete only in this file.
Collation::~Collation() = default;
Collation::Collation(Collation&&) noexcept = default;
Collation& Collation::operator=(Collation&&) noexcept = default;

int Collation::Compare(std::string_view a, std::string_view b) const {
    if (!_rules->Collator) return a.compare(b);  // the machine has no ordering data at all
    UErrorCode status = U_ZERO_ERROR;
    return _rules->Collator->compareUTF8({a.data(), int32_t(a.size())}, {b.data(), int32_t(b.size())}, status);
}

}  // namespace Engine

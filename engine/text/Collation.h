#pragma once
#include <memory>
#include <string>
#include <string_view>

namespace Engine {

/// The order in which a reader of a language expects names to stand.
class Collation {
public:
    /// "de", "pt-BR", …; an unknown language gets the common order of all.
    explicit Collation(const std::string& locale);
    ~Collation();
    Collation(Collation&&) noexcept;
    Collation& operator=(Collation&&) noexcept;

    /// Below 0: a first; 0: equal; above 0: b first.
    int Compare(std::string_view a, std::string_view b) const;
    bool operator()(std::string_view a, std::string_view b) const { return Compare(a, b) < 0; }

private:
    struct Rules;
    std::unique_ptr<Rules> _rules;
};

}  // namespace Engine

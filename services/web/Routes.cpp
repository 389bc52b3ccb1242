#include "services/web/Routes.h"

#include <charconv>
#include <iterator>

namespace Ostrels::Online {

namespace {

std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (size_t begin = 0; begin <= text.size();) {
        const size_t end = std::min(text.find(separator, begin), text.size());
        pieces.push_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return pieces;
}

bool Matches(std::string_view pattern, std::string_view path, std::map<std::string, std::string>& parts) {
    const auto wanted = Split(pattern, '/');
    const auto given = Split(path, '/');
    if (wanted.size() != given.size()) return false;
    std::map<std::string, std::string> found;
    for (size_t i = 0; i < wanted.size(); ++i) {
        if (wanted[i].starts_with('{')) {
            found[std::string(wanted[i].substr(1, wanted[i].size() - 2))] = DecodeUrl(given[i]);
        } else if (wanted[i] != given[i]) {
            return false;
        }
    }
    parts = std::move(found);
    return true;
}

}  // namespace

void Routes::Add(std::vector<Route> table) {
    std::move(table.begin(), table.end(), std::back_inserter(_routes));
}

const Route* Routes::Find(Request& request) const {
    for (const Route& route : _routes) {
        if (route.Method == request.Method && Matches(route.Path, request.Path, request.Parts)) return &route;
    }
    return nullptr;
}

bool Routes::HasPath(const Request& request) const {
    std::map<std::string, std::string> parts;
    return std::any_of(_routes.begin(), _routes.end(),
                       [&](const Route& route) { return Matches(route.Path, request.Path, parts); });
}

std::map<std::string, std::string> DecodeQuery(std::string_view query) {
    std::map<std::string, std::string> fields;
    for (const std::string_view pair : Split(query, '&')) {
        const size_t equals = std::min(pair.find('='), pair.size());
        if (!pair.empty())
            fields[DecodeUrl(pair.substr(0, equals))] = DecodeUrl(pair.substr(std::min(equals + 1, pair.size())));
    }
    return fields;
}

std::string DecodeUrl(std::string_view text) {
    std::string decoded;
    for (size_t i = 0; i < text.size(); ++i) {
        unsigned value = 0;
        const char* digits = text.data() + i + 1;
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, value, 16).ptr == digits + 2) {
            decoded += static_cast<char>(value);
            i += 2;
        } else {
            decoded += text[i] == '+' ? ' ' : text[i];
        }
    }
    return decoded;
}

}  // namespace Ostrels::Online

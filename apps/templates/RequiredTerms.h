#pragma once
#include <string>
#include <vector>

/// The texts that the game asks for by name, without a label that could tell of a missing one.
namespace Ostrels::RequiredTerms {

/// Tells, for every language, which texts are missing, which have lost the place of a value, and what of the game data
/// would show a bare term or a place that nothing fills.
std::vector<std::string> FindProblems();

}  // namespace Ostrels::RequiredTerms

#pragma once
#include <functional>
#include <string>

namespace Ostrels::BuildPipelinePath {

/// Where downloaded content comes from; the remote configuration sets it while it exists.
extern std::function<std::string()> GetRemoteLoadPath;
/// The same, or empty with an error in the log when nobody has set it.
std::string CustomRemoteLoadPath();

}  // namespace Ostrels::BuildPipelinePath

#pragma once
#include <any>
#include <string>

/// Custom data with which authors see a screen that needs some. Give yours a row in PreviewSamples.cpp.
namespace Ostrels::PreviewSamples {

/// By the address of the screen's template; empty where there is none.
std::any Find(const std::string& address);

}  // namespace Ostrels::PreviewSamples

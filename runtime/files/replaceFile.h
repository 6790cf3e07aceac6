// How every file is written, so that nobody ever finds half of one.
#pragma once
#include <string>
#include "foundation/FunctionRef.h"

namespace Vantrel {

// What becomes of a file that is there. Known: it is replaced as long as it says what whoever saves knows of it.
enum class Existing { Replaced, Kept, Known };

// make(fresh) fills a new file beside the old one. It is flushed to disk and then takes the old one's place, with its
// access rights; behind a symbolic link, the file that it leads to is replaced. Whatever fails or throws, and a machine
// that stops at any moment, leave the old file as it was. False: there is a file, and it is to be kept.
bool replaceFile(const std::string& path, FunctionRef<void(const std::string& fresh)> make,
                 Existing existing = Existing::Replaced);

// The file that a path leads to by links, which need not be there; without them, the path.
std::string followLinks(const std::string& path);

bool isReadOnly(const std::string& path);  // the file is there, and nobody may write it, or not we

}  // namespace Vantrel

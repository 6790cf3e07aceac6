// Texts by name.
#pragma once
#include "runtime/TypedCollections.h"

namespace Vantrel::Tarsil::Collections {

// A map from String keys to String values, with DB::ByText supplied for its keys.
class StringStringMap : public DB::TypedMap<StringStringMap, String, String, DB::ByText> {};
using StringStringMapIterator = StringStringMap::Iterator;

}  // namespace Vantrel::Tarsil::Collections

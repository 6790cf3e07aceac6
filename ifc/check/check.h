// What the schema asks of an instance.
#pragma once

namespace ifc {

struct Instance;

// Reports what is wrong. With values that are known to be valid, that is how many refer to it.
bool check(Instance&, bool hasValidValues = false);
bool hasValidValues(Instance&);  // reports nothing

}  // namespace ifc

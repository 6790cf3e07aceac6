// A family as a catalogue describes it: an Atom entry with the family's types and the values of their parameters.
//   <entry xmlns="http://www.w3.org/2005/Atom" xmlns:part="urn:tarsil:part">
//     <title>Single door</title>
//     <category term="OST_Doors"/>
//     <part:type name="36 x 84 in">
//       <part:parameter name="Width" type="Length" value="3">3' 0&quot;</part:parameter>
// Its attribute "value" is a number in the units that the whole system calculates in, its text is what people read.
#pragma once
#include <string>

namespace Vantrel::Engine {

class Family;
class TarsilApplication;

void extractPartAtomFromFamily(const Family& family, const std::string& xmlFilePath);
// Throws when the file does not hold just one family.
void extractPartAtomFromFamilyFile(TarsilApplication& application, const std::string& familyFilePath,
                                   const std::string& xmlFilePath);

}  // namespace Vantrel::Engine

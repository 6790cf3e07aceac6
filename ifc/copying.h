// For the tests: what the typed classes say, taken through every one of their members. The generator writes it.
#pragma once
#include "ifc/create.h"

struct Copying {
  IfcAnyHandle (*create)(IfcInstanceFactory&, const IfcAnyHandle& from);  // by all getters; null for abstract entities
  void (*set)(const IfcAnyHandle& from, const IfcAnyHandle& to);          // the attributes that the entity adds
};
extern const Copying copying[ifc::entityCount];

// The value of each select, asked what it is and made again from the answer.
extern ifc::Selection (*const askAndMake[46])(const ifc::Selection&);

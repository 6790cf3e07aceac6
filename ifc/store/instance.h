// An instance as programs see it: where it stands in its file. What it holds is asked through the handles.
#pragma once
#include <cstdint>
#include "ifc/schema/schema.h"

class IfcFile;
class IfcInstanceList;
class IfcPartLayout;

class IfcInstance {
public:
  IfcInstance(const IfcInstance&) = delete;
  IfcInstance& operator=(const IfcInstance&) = delete;

  // GetNext and GetPrev go over the instances in the order of their making, whatever is done to them on the way; the
  // last has no next one.
  std::uint32_t GetNumber() const { return number; }
  std::uint8_t GetFlagByte() const;
  bool IsDeleted() const { return flags & deleted; }
  bool IsDeletedOrMarked() const { return flags & (deleted | computed); }
  void SetDeleted() { flags |= deleted; }
  const IfcPartLayout* GetLayout() const;
  IfcInstanceList* GetOwner() const;
  IfcFile* GetFile() const;    // null when it was built without one
  std::uint32_t GetMemSize();  // which programs count on; 0 while its values are away, or when they were lost
  IfcInstance* GetNext() const;
  IfcInstance* GetPrev() const;
  bool Check();  // reports what the schema does not allow; of the inverse attributes it only warns

protected:
  enum Flag : std::uint8_t {
    placeholder = 0x01,  // the file refers to it, but does not have it
    lost = 0x02,         // its values could not be read back: none is set, and it has no size
    deleted = 0x04,
    computed = 0x08,  // made for an answer, no part of the model
    away = 0x10,      // its values lie in the scratch file
    written = 0x20,   // it has a record there
    changed = 0x40,   // it had one, which is old now
    moved = 0x80      // its values lie elsewhere in memory
  };

  IfcInstance(std::uint32_t number, std::uint32_t stamp, ifc::EntityId entity, std::uint8_t flags)
      : number(number),
        stamp(stamp),
        entity(entity),
        flags(flags) {}

  std::uint32_t number;         // n of #n
  std::uint32_t referrers = 0;  // the newest entry of those that refer to it by an attribute with an inverse
  std::uint32_t stamp;          // in the order of the file: grows with every instance, and with every use of one
  ifc::EntityId entity;         // none when the file does not have it
  std::uint8_t flags;
};
using IfcInstanceBase = IfcInstance;

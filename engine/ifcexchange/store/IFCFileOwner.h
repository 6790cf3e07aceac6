// An IFC file: the instances that an export makes, as they will be written, or those of a file that is being read.
//
//   const IFCAnyHandle up = file.create("IfcDirection", {Arr<double>{0, 0, 1}});
//   file.create("IfcAxis2Placement3D", {origin, up, along});
#pragma once
#include <unordered_map>
#include <variant>
#include "engine/ifcexchange/store/IFCNumbers.h"
#include "engine/ifcexchange/store/schema.h"
#include "engine/ifcexchange/store/Texts.h"
#include "foundation/Arr.h"
#include "foundation/FunctionRef.h"
#include "foundation/Ownership.h"

namespace Vantrel::Engine {

class IFCFileOwner;
class IFCPiece;

// An instance of a file by its number, or none. Worth nothing once the export is over.
class IFCAnyHandle {
  WeakPointer<IFCFileOwner> file_;
  int number_ = 0;
  friend class IFCFileOwner;
public:
  IFCAnyHandle() = default;
  IFCAnyHandle(IFCFileOwner& file, int number) : file_(&file), number_(number) {}
  bool hasValue() const;
  int getHandleAsInteger() const { return hasValue() ? number_ : 0; }
  IFCFileOwner& file() const;  // refuses one that leads nowhere
  void Delete() const;
  friend bool operator<(const IFCAnyHandle& a, const IFCAnyHandle& b) { return a.number_ < b.number_; }
  friend bool operator==(const IFCAnyHandle& a, const IFCAnyHandle& b) { return a.number_ == b.number_; }
};

using IFCHandles = Arr<IFCAnyHandle>;

// A value whose type the schema leaves open, as that of a property: {"IfcLabel", "oak"}.
struct IFCTyped {
  std::string_view type;
  std::variant<bool, int, double, std::string> value;
};

// What an attribute can be given. The first kind leaves it unset. Literals of enumerations are texts in any case, or
// their places from 1; what is none becomes NOTDEFINED where the schema has that.
using IFCValue = std::variant<std::monostate, bool, int, double, std::string, IFCAnyHandle, IFCTyped, IFCHandles,
                              Arr<double>, Arr<int>, Arr<std::string>>;
inline constexpr std::monostate kUnset{};

class IFCFileOwner : public ReferenceableClass {
public:
  struct Record {  // what an instance is, and says
    const IFCEntity* entity;
    const char* values;  // as they stand in the file, as long as this is there
    std::uint32_t size;
  };
private:
  struct Instance : Record {
    bool isGone = false;
  };
  Filled<Instance> instances_;  // by their numbers, from 1
  Texts texts_{};
  std::string text_;                                 // the values that are being written
  IFCNumbers numbers_{};                             // in the file that was loaded
  std::vector<std::vector<int>> lists_{};            // its instances, by what they are
  std::vector<std::pair<int, Instance>> changes_{};  // what instances were before, while a transaction is open
  int transactions_ = 0;
  std::vector<std::string> losses_{};  // of the file that was loaded
  std::size_t lossCount_ = 0;
  friend class IFCTransaction;

  const Instance* find(int number) const;
  Instance& change(int number);
  static std::string_view valuesOf(const Instance& i) { return {i.values, i.size}; }
  int numberOf(std::string_view reference) const {  // "#12"; 0: it is none, or leads nowhere
    return reference.starts_with('#') ? numbers_.find(IFCNumbers::read(reference.substr(1))) : 0;
  }
  void requireOwn() const;
  void add(const IFCEntity& entity, const IFCAttribute& attribute, const IFCValue& value);
  void replace(int number, FunctionRef<void(const IFCAttribute&, std::string_view now)> add);
  // --- load.cpp
  void lose(FunctionRef<std::string()> what);
  void join(std::string_view text, std::vector<IFCPiece>& pieces);
  void eachReference(int first, int last,
                     FunctionRef<void(int from, const IFCAttribute& attribute, std::string_view to)> visit) const;
  struct Rival {     // a record with the number of another
    int number;      // that it has now
    bool isInOrder;  // it stands behind the number before its own
    int fits = 0;    // so many more references than the other one
  };
  void choose(std::unordered_map<int, Rival>& rivals);
  void tellStrayReferences();
  std::string_view read(const IFCAnyHandle& instance, const IFCAttribute& attribute) const;
  IFCAnyHandle lead(const IFCAttribute& attribute, std::string_view to);

  // --- deleted instances, and those that refer to them
  bool leadsNowhere(std::string_view value) const;
  bool refersToGone(const Instance& i) const;
  std::string withoutGone(const IFCAttribute& attribute, std::string_view value) const;
  bool dropUsersOfGone();
public:
  // The values are its attributes in the order of the schema; with names, such as "Name GlobalId", those attributes,
  // and "-" stands for a value that fills none. All others stay unset. Refuses what the schema does not admit.
  IFCAnyHandle create(std::string_view entity, const Arr<IFCValue>& values, std::string_view names = {});
  void expect(std::size_t instances) { instances_.reserve(instances); }
  // Another one that says the same. It costs nothing to write that again.
  const Record& recordOf(const IFCAnyHandle& instance) const;
  IFCAnyHandle create(const Record& same);
  void set(const IFCAnyHandle& instance, std::string_view attribute, const IFCValue& value);

  const IFCEntity& entityOf(const IFCAnyHandle& instance) const;
  bool isA(const IFCAnyHandle& instance, std::string_view entity) const;  // or of an entity below it; none is nothing
  std::string_view read(const IFCAnyHandle& instance, std::string_view attribute) const;  // as it stands in the file
  IFCAnyHandle getHandle(const IFCAnyHandle& instance, std::string_view attribute);
  IFCHandles getHandles(const IFCAnyHandle& instance, std::string_view attribute);
  std::vector<double> getNumbers(const IFCAnyHandle& instance, std::string_view attribute) const;

  std::vector<int> numbersOf(const IFCEntity& entity) const;  // ascending; of those below it as well
  bool exists(int number) const { return find(number); }
  int count() const { return int(instances_.size()); }  // the number of the newest instance
  void remove(int number);

  struct Header {
    std::string name{}, author{}, organization{}, program{};
  };
  // What refers to deleted instances is written without them, and not at all where the schema needs them.
  void write(const std::string& path, const Header& header);
  // Takes in the instances of a file, each with a new number. What cannot be read, or the schema does not know, stays
  // out. False: it is no IFC2X3 file. From then on nothing is written to them.
  bool load(const std::string& path);
  const std::vector<std::string>& losses() const { return losses_; }  // the first ones
  std::size_t lossCount() const { return lossCount_; }
  // Values that are missing though the schema wants them: "IfcWall.OwnerHistory", each once.
  std::vector<std::string> findGaps() const;
};

// What is made and changed while it is open is taken back, unless it is committed.
class IFCTransaction {
  WeakPointer<IFCFileOwner> file_;
  int before_;
  std::size_t changes_;
  bool isOpen_ = true;
  void end();
public:
  explicit IFCTransaction(IFCFileOwner& file);
  IFCTransaction(const IFCTransaction&) = delete;
  ~IFCTransaction() { rollBack(); }
  void commit() { end(); }
  void rollBack();
};

}  // namespace Vantrel::Engine

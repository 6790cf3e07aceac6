#include "runtime/Exceptions.h"
#include <gtest/gtest.h>
#include <functional>
#include <vector>

using namespace Vantrel::Tarsil::Exceptions;

TEST(Exceptions, SayWhatIsWrongWithWhichArgument) {
  struct Case {
    ArgumentException thrown;
    const char *message, *paramName;
  };
  const Case cases[] = {
      {ArgumentNullException("handler"), "Value cannot be null.\nParameter name: handler", "handler"},
      {ArgumentException("No such thing.", ""), "No such thing.", ""},
      {ArgumentOutOfRangeException("index", "Too large."), "Too large.\nParameter name: index", "index"},
      {InvalidPathArgumentException("path"), "String does not represent a valid file path\nParameter name: path",
       "path"},
      {FileArgumentNotFoundException("file"), "File not found\nParameter name: file", "file"},
      {FileArgumentAlreadyExistsException("file", "There."), "There.\nParameter name: file", "file"},
      {ArgumentsInconsistentException("They differ."), "They differ.\nParameter name: multiple", "multiple"},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(c.thrown.get_Message(), c.message);
    EXPECT_EQ(c.thrown.get_ParamName(), c.paramName);
    EXPECT_STREQ(c.thrown.what(), c.message);
  }
}

TEST(Exceptions, WithoutAMessageStillSayWhatIsKnown) {
  const FunctionId at("Wall::Name::set");
  const auto expect = [](const ApplicationException& silent, const char* known) {
    EXPECT_EQ(silent.get_Message(), "");
    EXPECT_STREQ(silent.what(), known);
  };
  expect(ArgumentNullException("", "", at), "Wall::Name::set: an argument is null.");
  expect(ArgumentOutOfRangeException("", "", at), "Wall::Name::set: an argument is out of its range.");
  expect(ArgumentException("", "", at), "Wall::Name::set: an argument cannot be used for this.");
  expect(InapplicableDataException("", at), "Wall::Name::set: the object is in no state for this.");
  expect(IOException("", at), "Wall::Name::set cannot do this.");
}

template<class Base, class... X> constexpr bool areAll = (std::is_convertible_v<const X*, const Base*> && ...);

TEST(Exceptions, AreCaughtByTheirKind) {
  EXPECT_TRUE(
      (areAll<ArgumentException, ArgumentOutOfRangeException, ArgumentNullException, InvalidPathArgumentException,
              FileArgumentNotFoundException, FileArgumentAlreadyExistsException, ArgumentsInconsistentException>));
  EXPECT_TRUE((areAll<InvalidOperationException, InvalidObjectException, ModificationOutsideTransactionException,
                      ModificationForbiddenException, ObjectAccessException, InapplicableDataException,
                      FamilyContextException, RegenerationFailedException, AutoJoinFailedException,
                      ForbiddenForDynamicUpdateException, OptionalFunctionalityNotAvailableException>));
  EXPECT_TRUE((areAll<IOException, FileNotFoundException, DirectoryNotFoundException, FileAccessException,
                      InvalidDataStreamException>));
  EXPECT_TRUE((areAll<TarsilServerException, TarsilServerCommunicationException, TarsilServerModelContentionException,
                      TarsilServerInternalException>));
  EXPECT_TRUE(
      (areAll<ApplicationException, ArgumentException, InvalidOperationException, IOException, TarsilServerException,
              InternalException, ExternalApplicationException, OperationCanceledException>));
}

namespace Vantrel::Tarsil::DB {
template<class Self> struct Shape {
  FunctionId Where() const { return {}; }
};
struct Pane : Shape<Pane> {
  FunctionId made;
  Pane(FunctionId at = {}) : made(at) {}
  explicit Pane(int) : made(FunctionId()) {}
  FunctionId get_Width() const { return {}; }
  const FunctionId& set_Width(const std::vector<int>&) const {
    static const FunctionId here;
    return here;
  }
  FunctionId add_Changed(std::function<void()>) const { return {}; }
  std::vector<FunctionId> GetAll() const {
    return {[] { return FunctionId(); }()};
  }
  FunctionId operator<(int) const { return {}; }
  FunctionId operator()(int) const { return {}; }
};
template<class T> std::vector<FunctionId> Find(T) { return {FunctionId()}; }
}

TEST(FunctionId, NamesTheMemberAsAddInsKnowIt) {
  using Vantrel::Tarsil::DB::Pane;
  const Pane pane;
  const std::pair<FunctionId, const char*> cases[] = {
      {pane.get_Width(), "Vantrel::Tarsil::DB::Pane::Width::get"},
      {pane.set_Width({}), "Vantrel::Tarsil::DB::Pane::Width::set"},
      {pane.add_Changed(nullptr), "Vantrel::Tarsil::DB::Pane::Changed::add"},
      {pane.GetAll().front(), "Vantrel::Tarsil::DB::Pane::GetAll"},
      {pane.Where(), "Vantrel::Tarsil::DB::Pane::Where"},
      {Pane(1).made, "Pane_constructor"},
      {pane < 1, "Vantrel::Tarsil::DB::Pane::operator<"},
      {pane(1), "Vantrel::Tarsil::DB::Pane::operator()"},
      {Vantrel::Tarsil::DB::Find(1.0).front(), "Vantrel::Tarsil::DB::Find"},
      {FunctionId("validateNativeInstance"), "validateNativeInstance"},
  };
  for (const auto& [at, name] : cases) EXPECT_EQ(at.get_Function(), name);
  EXPECT_EQ(pane.get_Width().get_File(), "runtime/Exceptions_test.cpp");
  EXPECT_GT(pane.get_Width().get_Line(), 50);
}

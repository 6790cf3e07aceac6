# The public members as a list of calls, made from what the headers declare: a new one takes part by being there. It
# reads code as clang-format leaves it. See fuzz/Caller.h for what becomes of the list.
#   awk -v part=0 -v parts=8 -f fuzz/members.awk interface/DB/walls/Wall.h …

function trim(s) {
  gsub(/^ +| +$/, "", s)
  return s
}

# Arguments without the values that they have by default.
function withoutDefaults(arguments,    i, c, depth, skips, all) {
  for (i = 1; i <= length(arguments); ++i) {
    c = substr(arguments, i, 1)
    if (c ~ /[<({]/) ++depth
    if (c ~ /[>)}]/) --depth
    if (c == "=" && depth == 0) skips = 1
    if (c == "," && depth == 0) skips = 0
    if (!skips) all = all c
  }
  return trim(all)
}

function note(name, result, arguments, isConst, isStatic,    n) {
  n = ++count
  names[n] = name
  results[n] = result
  given[n] = arguments
  constants[n] = isConst
  statics[n] = isStatic
  ++overloads[name]
}

# A declaration without its body: static Ref<Line> get_Bound(const XYZ& from, const XYZ& to) const
function declare(text,    i, n, c, depth, begin, head, name, rest, arguments, parts, isTemplate, isStatic) {
  if (match(text, /^PROPERTY\(/)) {
    gsub(/^PROPERTY\(|\);?$/, "", text)
    match(text, /, [A-Za-z0-9_]+$/)
    name = substr(text, RSTART + 2)
    note("get_" name, "", "", 1, 0)
    note("set_" name, "", "", 0, 0)
    return
  }
  if (match(text, /^STORED\(/)) {
    match(text, /, [A-Za-z0-9_]+,/)
    name = substr(text, RSTART + 2, RLENGTH - 3)
    note("get_" name, "", "", 1, 0)
    note("set_" name, "", "", 0, 0)
    return
  }
  if (text ~ /^(friend|enum|struct|class|typedef|~|#)|= delete|operator|Engine|\(\*/) return
  if (text ~ /^using .*::/ && text !~ /=/) {  # of its base, beside others of these names
    n = split(text, parts, /, |;/)
    for (i = 1; i <= n; ++i) if (sub(/^.*::/, "", parts[i])) ++overloads[parts[i]]
    return
  }
  isTemplate = sub(/^template<[^>]*> /, "", text)
  for (i = 1; i <= length(text); ++i) {
    c = substr(text, i, 1)
    if (c == "<") ++depth
    if (c == ">") --depth
    if (c == "(" && depth == 0) break
  }
  if (i > length(text)) return  # a value
  begin = i
  for (depth = 0; i <= length(text); ++i) {
    c = substr(text, i, 1)
    if (c == "(") ++depth
    if (c == ")" && --depth == 0) break
  }
  if (text ~ /^using/) return
  head = trim(substr(text, 1, begin - 1))
  arguments = withoutDefaults(substr(text, begin + 1, i - begin - 1))
  rest = substr(text, i + 1)
  match(head, /[A-Za-z0-9_]+$/)
  name = substr(head, RSTART)
  head = trim(substr(head, 1, RSTART - 1))
  if (name == class) {
    isMade = 1
    # What only keeps objects that it was given is made by the library alone.
    if (arguments !~ /Ref</ || (rest ~ /^;/ && arguments !~ /(^|, )Ref</)) makers[++made] = arguments
    return
  }
  if (name !~ /^([A-Z]|(get|set|add|remove)_|flip|rotate)/ || rest ~ /requires/) return
  if (isTemplate) {
    ++overloads[name]  # of others that can be called
    return
  }
  isStatic = head ~ /(^| )static /
  gsub(/(^| )(static|virtual|inline|constexpr|explicit) /, " ", head)
  note(name, trim(head), arguments, rest ~ /^ const/, isStatic)
}

function finish(    n, type, of) {
  if (!class) return
  if (count + made > 0 || isCollection) {
    text = "struct " class "_Members" (isFinal ? "" : " : " class) " {\n  static void list(Members<" class ">& all) {\n"
    for (n = 1; n <= count; ++n) {
      of = statics[n] ? "(*)" : "(" class "::*)"
      type = results[n] " " of "(" given[n] ")" (constants[n] && !statics[n] ? " const" : "")
      if (overloads[names[n]] == 1) text = text "    all.add(\"" names[n] "\", &" class "::" names[n] ");\n"
      else text = text "    all.add<" type ">(\"" names[n] "\", &" class "::" names[n] ");\n"
    }
    for (n = 1; n <= made; ++n) text = text "    all.makes<void(" makers[n] ")>();\n"
    if (!isMade) text = text "    all.makes<void()>();\n"
    code = code "namespace " namespace " {\n" text "  }\n};\n}\n"
    calls = calls "  list<" namespace "::" class ", " namespace "::" class "_Members>(\"" class "\", all);\n"
  }
  class = ""
}

function begin(line) {
  match(line, /^(class|struct) [A-Za-z0-9_]+/)
  class = substr(line, RSTART, RLENGTH)
  isFinal = line ~ / final/
  isPublic = class ~ /^struct/
  isCollection = line ~ /Typed(Set|Array|Map)</
  gsub(/^(class|struct) /, "", class)
  count = made = isMade = 0
  split("", overloads)
  open = ""
  isInner = 0
}

FNR == 1 { finish(); ++number; isOurs = number % parts == part }
!isOurs { next }
{ sub(/ *\/\/.*$/, "") }
/^namespace Vantrel::Tarsil/ { namespace = $2; next }
/^(class|struct) / && !/;$/ && !class { begin($0); next }
/^(class|struct) .*\{\};$/ { begin($0); finish(); next }
!class { next }
/^};?$/ { finish(); next }
/^(public|private|protected):/ { isPublic = /^public/; next }
/^  (class|struct) .*\{$/ { isInner = 1 }
isInner { if (/^  };$/) isInner = 0; next }
/^$/ { next }
# Its bases, when they stand in lines of their own.
/^    : |^    ,/ && !open && !count { next }
{
  if (skipsBody) {  # of a member that is defined here
    if (/^  }/) skipsBody = 0
    next
  }
  open = trim(open " " trim($0))
  depth = gsub(/\(/, "(", open) - gsub(/\)/, ")", open)
  if (depth > 0 || open !~ /[;{}]$/) next
  if (open ~ /\{$/) skipsBody = 1
  if (isPublic) declare(open)
  open = ""
}
END {
  finish()
  print "#include \"fuzz/Caller.h\"\n"
  print code
  print "namespace Vantrel::Tarsil {\ntemplate<> void listMembers<" part ">(std::vector<Member>& all) {\n" calls "}\n}"
}

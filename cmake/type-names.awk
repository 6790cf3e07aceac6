# Two types of one name in one namespace are one to the linker: no compiler sees it where they stand in different
# sources, and what works on one may run with the other. Fails when there are any, and shows them. It reads code as
# clang-format leaves it, where types of a namespace begin at the margin:
#   find engine runtime -name '*.h' -exec awk -f cmake/type-names.awk {} +

# Who meets only in different programs may have the same name: the tests of each layer are one, and so is each source
# that lies beside the layers.
function programOf(file) {
  if (file ~ /_test\.cpp$/) return file ~ /^(foundation|runtime)/ ? "foundation" : substr(file, 1, index(file, "/") - 1)
  return file ~ /^(foundation|runtime|engine|interface|ifc)\// ? "" : file
}

FNR == 1 { depth = 0; begun = -2 }
/^(inline )?namespace .*\{$/ {
  gsub(/^(inline )?namespace *| *\{$/, "")
  inside[++depth] = $0 == "" ? FILENAME : $0  # nobody else sees what has no name
  begun = FNR
}
/^}  \/\/ namespace/ || ($0 == "}" && FNR <= begun + 2) { --depth }  # those of a line have no comment
/^(template<.*> )?(struct|class|union|enum|enum class) / && !/^[^{]*;/ {
  name = $0
  gsub(/^(template<.*> )?(struct|class|union|enum class|enum) (alignas\([0-9]+\) )?|( final)?( :| \{).*$/, "", name)
  if (name ~ /[<( ]/) next  # made for certain arguments, or no type
  whole = name
  for (i = depth; i > 0; --i) whole = inside[i] "::" whole
  program = programOf(FILENAME)
  for (i = 1; i <= count[whole]; ++i) {
    other = programs[whole, i]
    if (other != "" && program != "" && other != program) continue
    print whole ": " files[whole, i] " and " FILENAME ":" FNR
    failed = 1
  }
  programs[whole, ++count[whole]] = program
  files[whole, count[whole]] = FILENAME ":" FNR
}
END { exit failed }

/*
 * Small helpers that put names, sizes and long lists into the generated text; wrapped() breaks a
 * list where the next item would pass the line limit.
 */
#include "ifc/schema/generate/write.h"

string upper(string s) {
  std::ranges::transform(s, s.begin(), ::toupper);
  return s;
}

std::ostream& operator<<(std::ostream& out, const Size& z) {
  print(out, "{$, $, $}", z.least, z.most, z.exact);
  return out;
}

string wrapped(string opening, const vector<string>& items, const string& closing) {
  const size_t indent = opening.size();
  size_t column = indent;
  for (const string& item : items) {
    const bool last = &item == &items.back();
    // Counts the comma or the closing too. The blank is left out, hence 119 for lines of 120; the
    // first item of a line is never moved.
    if (column > indent && column + item.size() + (last ? closing.size() : 1) > 119) {
      opening += '\n' + string(indent, ' ');
      column = indent;
    } else if (column > indent) {
      opening += ' ';
      ++column;
    }
    opening += item + (last ? "" : ",");
    column += item.size() + !last;
  }
  return opening + closing;
}

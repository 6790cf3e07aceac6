// Files that are part of the library, so that it never has to look for them on the user's machine.
//   EMBED_FILE(sans, "DejaVuSans.ttf")  declares sans[] and sansEnd[]; the assembler must know the folder (-Wa,-I…).
#pragma once

#define EMBED_FILE(symbol, file)                                                       \
  asm(".section .rodata\n.balign 16\n"                                                 \
      ".global " #symbol "\n.hidden " #symbol "\n" #symbol ":\n.incbin \"" file        \
      "\"\n"                                                                           \
      ".global " #symbol "End\n.hidden " #symbol "End\n" #symbol "End:\n.previous\n"); \
  extern "C" const unsigned char symbol[], symbol##End[];

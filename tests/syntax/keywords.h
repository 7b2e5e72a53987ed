// The words that scripts of these tests colour. All editors of a process have those that the first of them was given.
#pragma once

namespace client {

inline constexpr char kKeywords[] =
    "IF THEN ELSE ENDIF CASE IS ENDCASE FOREACH ENDFOR FOR IN TO DO WHILE ENDWHILE REPEAT UNTIL TRY CATCH ENDTRY BREAK "
    "CONTINUE";

} // namespace client

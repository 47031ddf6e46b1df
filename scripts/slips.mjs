import ts from 'typescript-eslint'

/** Rules for the linter: slips that pass every type, run, and are seen by nobody until data is wrong. */
export const slips = {
  rules: {
    'lost-await': reworded('return-await', {
      requiredPromiseAwait: 'Without `await`, the try around it never hears of a failure.',
    }),
    'promise-as-answer': reworded('no-misused-promises', {
      predicate: 'A promise is always true: await the answers first, then choose by them.',
      conditional: 'A promise is always true: await it.',
    }),
    'each-unawaited': {
      create: ({ sourceCode: { parserServices }, report }) => ({
        "CallExpression[callee.property.name='forEach'] > .arguments:first-child"(node) {
          const [call] = parserServices.getTypeAtLocation(node).getCallSignatures()
          if (call?.getReturnType().getProperty('then'))
            report({
              node,
              message:
                'forEach waits for none of them: use for … of, or await Promise.all(….map(…)).',
            })
        },
      }),
    },
    // A refusal comes as an answer like any other. What `accepted` gives has no `code` any more.
    'unseen-refusal': {
      create: ({ sourceCode: { parserServices }, report }) => ({
        'ExpressionStatement > AwaitExpression'(node) {
          const reply = parserServices.getTypeAtLocation(node).getNonNullableType()
          if ((reply.getNumberIndexType() ?? reply).getProperty('code'))
            report({
              node,
              message: 'If the server refuses, nobody hears of it: await accepted(…).',
            })
        },
      }),
    },
    // A query on the phone's bills or their households says whose they are, also by `ours` or a condition named `own…`.
    'whose-bills': {
      create({ sourceCode, report }) {
        const check = (node) => {
          const sql = sourceCode.getText(node)
          const isQuery = /\b(from|join|into|update) "?(tb_sys_data|tb_data_list)\b/i.test(sql)
          const isTold = /userno|rowid = |\$\{(ours|own\w*\.sql)\}/.test(sql)
          const message =
            'Phones are shared: name the user whose rows these are (userno), or one row.'
          if (isQuery && !isTold) report({ node, message })
        }
        return { Literal: check, TemplateLiteral: check }
      },
    },
  },
}

function reworded(name, messages) {
  const { meta, ...rule } = ts.plugin.rules[name]
  return { ...rule, meta: { ...meta, messages: { ...meta.messages, ...messages } } }
}

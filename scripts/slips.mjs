import ts from 'typescript-eslint'

/** Rules for the linter: what runs, passes every type, and loses what it was to say or to wait for. */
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
  },
}

function reworded(name, messages) {
  const { meta, ...rule } = ts.plugin.rules[name]
  return { ...rule, meta: { ...meta, messages: { ...meta.messages, ...messages } } }
}
